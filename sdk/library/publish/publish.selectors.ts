/*
 * Reads the publishing state field by field. The selectors all go through getState, which puts in
 * the defaults when the state is undefined, so none of them has to check for that.
 */
import { createSelector } from '@ngxs/store';
import { PUBLISH, PublishStateDefaults, PublishStateModel } from './publish.model';

const getState = createSelector(
  [PUBLISH],
  (state: PublishStateModel = PublishStateDefaults) => state,
);

export const getPublishing = createSelector([getState], ({ publishing }) => publishing);
export const getWidgetURL = createSelector([getState], ({ widgetURL }) => widgetURL);
export const getDimensions = createSelector([getState], ({ dimensions }) => dimensions);
export const getMinDimensions = createSelector([getState], ({ minDimensions }) => minDimensions);
