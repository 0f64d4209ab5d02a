/** What every page of the app finds on its page. */
import '../api/main';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();
Object.assign(window, { QV_DOCUMENT_REFERRER: document.referrer });

afterEach(() => vi.restoreAllMocks());
