/** What every page of the app finds on its page. */
import '../api/main';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();
// Each test that starts the viewer registers its commands again: no news worth thousands of lines.
Orvex.log.threshold = Orvex.log.LOG_ERROR;
Object.assign(window, { QV_DOCUMENT_REFERRER: document.referrer });

// All specs share a page. What others have left there would push their elements out of sight.
beforeAll(() => document.body.replaceChildren());
afterEach(() => vi.restoreAllMocks());
