import { Params, Router } from '@angular/router';

/** They say which story, and from where one sees it. */
const STORY_PARAMS = ['id', 'be', 'b', 'm', 's', 'type', 'camera'];

/** What the address that led to the error page asks of every story. */
export function readSettingsBeforeError(router: Router, { errorUrl = '' }: Params): Params {
  const params = Object.entries(router.parseUrl(errorUrl).queryParams);
  return Object.fromEntries(params.filter(([name]) => !STORY_PARAMS.includes(name)));
}
