/*
 * Defines the roles in a team and what they allow. Each role's list extends the one below it, and
 * normalizeUserRole uses these lists to complete a role that comes without permissions.
 * hasPermission then looks at the role alone, so a role should be normalized before it is asked.
 * The import is for types only and vanishes at run time, which matters because account-records
 * imports from here as well.
 */
import type { UserRole } from './account-records';

export enum OrganizationRole {
  Admin = 'admin',
  Creator = 'creator',
  Viewer = 'viewer',
}

/** From the lowest to the highest. */
export const roleOrder = [
  OrganizationRole.Viewer,
  OrganizationRole.Creator,
  OrganizationRole.Admin,
];

/**
 * The values are compared as text with the permissions in a role, so they have to match those
 * exactly.
 */
export enum OrganizationPermission {
  AssignRole = 'assignRole',
  RemoveUser = 'removeUser',
  TransferContent = 'transferContent',
  CreateCollection = 'createCollection',
  DeleteCollection = 'deleteCollection',
  EditTeamAccount = 'editTeamAccount',
  EditTeamBookmarks = 'editTeamBookmarks',
  EditAllTeamBookmarks = 'editAllTeamBookmarks',
  AddTeamBookmarks = 'addTeamBookmarks',
  RemoveTeamBookmarks = 'removeTeamBookmarks',
  EditBookmarks = 'editBookmarks',
  PublishBookmarks = 'publishBookmarks',
  SavePrivateBookmarks = 'savePrivateBookmarks',
  CopyUrl = 'copyURL',
  ViewBookmarks = 'viewBookmarks',
  InviteUsers = 'inviteUsers',
  ExportCSV = 'exportCSV',
  DuplicateTeamBookmarks = 'duplicateTeamBookmarks',
}

/**
 * The lists are spread into one another as the module loads, so each must stand before the one
 * that extends it.
 */
const viewer = [
  OrganizationPermission.ViewBookmarks,
  OrganizationPermission.CopyUrl,
  OrganizationPermission.SavePrivateBookmarks,
  OrganizationPermission.ExportCSV,
];
const creator = [
  ...viewer,
  OrganizationPermission.InviteUsers,
  OrganizationPermission.PublishBookmarks,
  OrganizationPermission.EditBookmarks,
  OrganizationPermission.EditTeamBookmarks,
  OrganizationPermission.RemoveTeamBookmarks,
  OrganizationPermission.AddTeamBookmarks,
  OrganizationPermission.DuplicateTeamBookmarks,
];
/**
 * Has everything but DeleteCollection, which a role can therefore get only from its own
 * permissions.
 */
const admin = [
  ...creator,
  OrganizationPermission.EditTeamAccount,
  OrganizationPermission.EditAllTeamBookmarks,
  OrganizationPermission.CreateCollection,
  OrganizationPermission.TransferContent,
  OrganizationPermission.RemoveUser,
  OrganizationPermission.AssignRole,
];

/** For roles that don't say. Only the back end can allow the rest. */
export const rolePermissions: Record<string, OrganizationPermission[]> = { viewer, creator, admin };

export const roleDescriptions: Record<string, string> = {
  viewer: 'Can view team content and edit personal content',
  creator: 'Can edit and view team content',
  admin: 'Can manage team settings and edit all content',
};

/** In teams that give none. */
export const defaultUserRole: UserRole = {
  role_name: OrganizationRole.Creator,
  role_display_name: '',
  role_description: '',
  permissions: [...creator],
};

/** Fills in what the role leaves out, but for its name. */
export function normalizeUserRole(role: UserRole): UserRole {
  // Serves the lookups alone: a role without a name gets a creator's texts and permissions, but
  // the result still has no name.
  const name = role.role_name ?? OrganizationRole.Creator;
  // The check for own members keeps a name like 'toString' from finding something inherited from
  // Object.
  const lookUp = <T>(table: Record<string, T>) =>
    Object.hasOwn(table, name) ? table[name] : undefined;
  // A description counts as given once the key exists, even if its value is undefined. Permissions
  // are filled in for null or undefined, but an empty list stays empty. The copy protects the
  // shared tables from changes to the result, and an unknown role gets no permissions.
  return {
    ...role,
    role_description: 'role_description' in role ? role.role_description : lookUp(roleDescriptions),
    permissions: role.permissions ?? [...(lookUp(rolePermissions) ?? [])],
  };
}

export function hasPermission(
  role: UserRole | null | undefined,
  permission: `${OrganizationPermission}`,
): boolean {
  // A missing role or missing permissions give false; the tables above aren't consulted.
  return !!role?.permissions?.includes(permission);
}

/** Whether a team sees the content. */
export function hasGroupAccess({ group_access }: { group_access?: unknown }): boolean {
  // An empty list counts as no access, and so does anything that isn't an array.
  return Array.isArray(group_access) && group_access.length > 0;
}
