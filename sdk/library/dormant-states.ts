import { Injectable } from '@angular/core';
import { State } from '@ngxs/store';
import {
  ORGANIZATIONS,
  OrganizationsStateDefaults,
} from '../account/organizations/organizations.model';
import { GALLERY, GalleryStateDefaults } from './gallery/gallery.model';
import { PUBLISH, PublishStateDefaults } from './publish/publish.model';

@State({ name: ORGANIZATIONS, defaults: OrganizationsStateDefaults })
@Injectable()
class DormantOrganizationsState {}

@State({ name: PUBLISH, defaults: PublishStateDefaults })
@Injectable()
class DormantPublishState {}

@State({ name: GALLERY, defaults: GalleryStateDefaults })
@Injectable()
class DormantGalleryState {}

/**
 * Slices that the viewer has and never changes. Applications in which people keep a library register the states that do,
 * and load their services.
 */
export const dormantStates = [DormantOrganizationsState, DormantPublishState, DormantGalleryState];
