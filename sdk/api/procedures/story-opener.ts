import { inject } from '@angular/core';
import { ErrorService } from '../../shell/errors/error.service';
import { ViewService } from '../../ui/view-service/view.service';

/** Opens stories by their ids, also where one that wasn't found has left the error page behind. */
export function createStoryOpener(): (storyId: string) => void {
  const errorService = inject(ErrorService);
  const viewService = inject(ViewService);

  return (storyId) => {
    const { id, type } = viewService.normalizeQueryParams({ id: storyId });
    if (errorService.isErrorShown()) errorService.leaveErrorPage(id);
    else viewService.initStory(id, type);
  };
}
