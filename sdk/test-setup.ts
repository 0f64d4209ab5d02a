/** What every page of the app finds on its page. */
import '../engine/main';
