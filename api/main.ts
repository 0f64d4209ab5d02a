import '../engine/main';
import { Orvex } from '../engine/orvex';
import { OrvexAPI } from './client/orvex-api';
import { clients } from './transport/clients';
import { windowClient } from './transport/window-client';

/** The script that pages load before the app: the engine, and the way to reach it from outside. */
Object.assign(Orvex, { clients });
Object.assign(globalThis, { OrvexAPI });
windowClient.load();
