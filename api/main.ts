import '../engine/main';
import { Orvex } from '../engine/orvex';
import { anatomyIds } from './anatomy-ids';
import { OrvexAPI } from './client/orvex-api';
import { defineEngineProcedures } from './procedures/engine-procedures';
import { clients } from './transport/clients';
import { windowClient } from './transport/window-client';

/** The script that pages load before the app: the engine, and the way to reach it from outside. */
Object.assign(Orvex, { clients });
Object.assign(Orvex.rpc, { fmaIds: anatomyIds });
Object.assign(globalThis, { OrvexAPI });
defineEngineProcedures();
windowClient.load();
