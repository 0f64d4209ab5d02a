import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { ErrorService } from '../../shell/errors/error.service';
import { getOnDemand } from '../../shell/view/view.selectors';
import { ViewService } from '../../ui/view-service/view.service';

/** Opens stories by their ids, also where one that wasn't found has left the error page behind. */
export function createStoryOpener(): (storyId: string) => void {
  const errorService = inject(ErrorService);
  const store = inject(Store);
  const viewService = inject(ViewService);

  return (storyId) => {
    const { id, type } = viewService.normalizeQueryParams({ id: storyId });
    if (errorService.isErrorShown()) return errorService.leaveErrorPage(id);
    // The address's own story still waits for a press, and would then take the place of this one.
    if (store.selectSnapshot(getOnDemand)) viewService.toggleOnDemand(false);
    viewService.initStory(id, type);
  };
}
