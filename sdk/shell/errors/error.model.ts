/** What ends the viewer and shows the error page. */
export enum ErrorType {
  Content = 'content',
  Plexora = 'plexora',
}

/** The code of content that may be there, but whose server doesn't answer. */
export const OUT_OF_REACH = 'out-of-reach';

/** What the render library tells of an error that it can't get over. */
export interface FatalErrorRecord {
  errorName: string;
  code: number;
  messageFromCaller?: string;
  stackTrace: string | null;
}
