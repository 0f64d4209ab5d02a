/** What every page of the app finds on its page. */
import '../api/main';
import { setUpImmer } from './shell/store/set-up-immer';

// Busy machines are slow: only what hangs shall fail.
vi.setConfig({ testTimeout: 300_000, hookTimeout: 300_000 });

setUpImmer();
Object.assign(window, { QV_DOCUMENT_REFERRER: document.referrer });

// All specs share a page. What others have left there would push their elements out of sight.
beforeAll(() => document.body.replaceChildren());
afterEach(() => vi.restoreAllMocks());
