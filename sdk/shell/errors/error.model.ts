/** What ends the viewer and shows the error page. */
export enum ErrorType {
  Content = 'content',
  Plexora = 'plexora',
}

/** What the render library tells of an error that it can't get over. */
export interface FatalErrorRecord {
  errorName: string;
  code: number;
  messageFromCaller?: string;
  stackTrace: string | null;
}
