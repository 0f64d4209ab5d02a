/** Of a request, or of the app itself. */
export interface Failure {
  message?: string;
  status?: number;
  /** The reply. */
  error?: { error?: { message?: string } } | null;
}

/** What the back end says of it. */
export function getReason({ error }: Failure): string | undefined {
  return error?.error?.message;
}
