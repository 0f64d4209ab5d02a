import { OrvexAPI } from './orvex-api';

/** The client library as a script of its own, for embedding pages. */
Object.assign(globalThis, { OrvexAPI });
