import { Organization, UserMessageType } from '../records/account-records';

export interface CompleteProfileMessageData {
  is_new_user?: boolean;
  is_team_user?: boolean;
}

/** Something that the user may have to be told or asked. */
export interface UserMessage {
  /** To be sent back once it was shown. */
  messageSeenId: unknown;
  messageType: UserMessageType;
  /** It is due. */
  showUserAlert: boolean;
  messageData?: Organization | string | CompleteProfileMessageData;
}

export function readUserMessage(type: UserMessageType, reply: Record<string, any>): UserMessage {
  const { is_new_user, is_team_user } = reply;
  const data = {
    [UserMessageType.DomainAlert]: reply['join_organization'] as Organization,
    [UserMessageType.WelcomeTour]: reply['tour_version']?.toString(),
    [UserMessageType.CompleteProfileAlert]: { is_new_user, is_team_user },
  };
  return {
    messageSeenId: reply['message_seen_id'],
    messageType: type,
    showUserAlert: reply['show_alert'],
    messageData: data[type],
  };
}
