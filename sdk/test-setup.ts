/** What every page of the app finds on its page. */
import '../api/main';
import { setUpImmer } from './shell/store/set-up-immer';
import { mouse } from './shell/testing/real-input';

setUpImmer();
// Each test that starts the viewer registers its commands again: no news worth thousands of lines.
Orvex.log.threshold = Orvex.log.LOG_ERROR;
Object.assign(window, { QV_DOCUMENT_REFERRER: document.referrer });

// All specs share a page. What others have left there would push their elements out of sight, and a mouse that rests over
// a menu closes others.
beforeAll(async () => {
  document.body.replaceChildren();
  await mouse('mouseMoved', [-1, -1], 'none');
});
// Mocks first: one of a timer that was faked would bring that back for all later specs.
afterEach(() => vi.restoreAllMocks().useRealTimers().unstubAllGlobals());
