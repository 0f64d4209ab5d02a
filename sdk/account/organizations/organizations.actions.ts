/*
 * Defines the actions for organizations, their collections and their profile. They hold no logic:
 * a static type string tells them apart, and what they carry is readonly. A request and its
 * outcomes are separate classes, so whoever handles a request has to send the outcome as an action
 * of its own. Failures end in Error for collections and in Fail for organizations and the profile.
 */
import { Collection } from '../../shell/content-items/organizations.service';
import { Organization } from '../records/account-records';
import { Failure } from '../records/failure';

/**
 * Both forms are allowed, so two ids may need one type before they are compared with ===.
 */
type Id = number | string;

/**
 * Made without an argument, it carries undefined and not an empty list.
 */
export class SetOrganizations {
  static readonly type = '[Organizations] Set Organizations';
  constructor(readonly organizations?: Organization[]) {}
}

export class SelectOrganization {
  static readonly type = '[Organizations] Select Organization';
  constructor(readonly organization?: Organization) {}
}

/**
 * No collection has to be said with null: unlike in SelectOrganization, the argument can't be left
 * out.
 */
export class SelectCollection {
  static readonly type = '[Organizations] Select Collection';
  constructor(readonly collection: Collection | null) {}
}

export class GetCollections {
  static readonly type = '[Organizations] Get Collections';
  constructor(readonly organizationId: Id) {}
}

/**
 * Carries no organization id, so it doesn't tell which request it answers.
 */
export class GetCollectionsSuccess {
  static readonly type = '[Organizations] Get Collections Success';
  constructor(readonly collections: Collection[]) {}
}

export class AddCollection {
  static readonly type = '[Organizations] Add Collection';
  constructor(
    readonly organizationId: Id,
    readonly collectionName: string,
  ) {}
}

/**
 * Repeats the id and the name that were asked for. The new collection itself isn't in it.
 */
export class AddCollectionSuccess {
  static readonly type = '[Organizations] Add Collection Success';
  constructor(
    readonly organizationId: Id,
    readonly collectionName: string,
  ) {}
}

/**
 * Brings the failure alone; the name that was tried has to be known from elsewhere.
 */
export class AddCollectionError {
  static readonly type = '[Organizations] Add Collection Error';
  constructor(readonly error: Failure) {}
}

export class RemoveCollection {
  static readonly type = '[Organizations] Remove Collection';
  constructor(readonly collection: Collection) {}
}

/**
 * Names the collection again, so a receiver needn't remember the request.
 */
export class RemoveCollectionSuccess {
  static readonly type = '[Organizations] Remove Collection Success';
  constructor(readonly collection: Collection) {}
}

export class RemoveCollectionError {
  static readonly type = '[Organizations] Remove Collection Error';
  constructor(readonly error: Failure) {}
}

/**
 * Holds one collection or null, so it can't name several at a time.
 */
export class SetCollectionRenameMode {
  static readonly type = '[Organizations] Set Collection Rename Mode';
  constructor(readonly collection: Collection | null) {}
}

/**
 * The new name travels beside the collection, not inside it.
 */
export class RenameCollection {
  static readonly type = '[Organizations] Rename Collection';
  constructor(
    readonly collection: Collection,
    readonly collectionName: string,
  ) {}
}

export class RenameCollectionSuccess {
  static readonly type = '[Organizations] Rename Collection Success';
  constructor(
    readonly collection: Collection,
    readonly collectionName: string,
  ) {}
}

export class RenameCollectionError {
  static readonly type = '[Organizations] Rename Collection Error';
  constructor(readonly error: Failure) {}
}

/**
 * No positions are given, so the order can be read only from the array.
 */
export class ReorderCollections {
  static readonly type = '[Organizations] Reorder Collections';
  constructor(
    readonly organizationId: Id,
    readonly collections: Collection[],
  ) {}
}

export class ReorderCollectionsSuccess {
  static readonly type = '[Organizations] Reorder Collections Success';
  constructor(
    readonly organizationId: Id,
    readonly collections: Collection[],
  ) {}
}

export class ReorderCollectionsError {
  static readonly type = '[Organizations] Reorder Collections Error';
  constructor(readonly error: Failure) {}
}

/**
 * The prefix in the type string keeps it apart from a Reset of another group.
 */
export class Reset {
  static readonly type = '[Organizations] Reset';
}

/**
 * Takes any object, so the compiler checks none of its fields.
 */
export class CreateOrganization {
  static readonly type = '[Organizations] Create Organization';
  constructor(readonly organization: object) {}
}

export class CreateOrganizationSuccess {
  static readonly type = '[Organizations] Create Organization Success';
}

export class CreateOrganizationFail {
  static readonly type = '[Organizations] Create Organization Fail';
  constructor(readonly error: Failure) {}
}

export class UpdateOrganization {
  static readonly type = '[Organizations] Update Organization';
  constructor(readonly organization: object) {}
}

export class UpdateOrganizationSuccess {
  static readonly type = '[Organizations] Update Organization Success';
}

export class UpdateOrganizationFail {
  static readonly type = '[Organizations] Update Organization Fail';
  constructor(readonly error: Failure) {}
}

/**
 * The values are flat: strings and numbers, with nothing nested.
 */
export class GetOrganizationProfile {
  static readonly type = '[Organizations] Get Organization Profile';
  constructor(readonly request: Record<string, string | number>) {}
}

/**
 * The profile is unknown to the compiler, so a reader has to narrow it before using a field.
 */
export class GetOrganizationProfileSuccess {
  static readonly type = '[Organizations] Get Organization Profile Success';
  constructor(readonly organizationProfile: unknown) {}
}

export class GetOrganizationProfileFail {
  static readonly type = '[Organizations] Get Organization Profile Fail';
  constructor(readonly error: Failure) {}
}

/**
 * Has a type of its own, so it can be handled apart from Reset.
 */
export class ClearOrganizationProfile {
  static readonly type = '[Organizations] Clear Organization Profile';
}
