/** What every page of the app finds on its page. */
import '../api/main';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();
