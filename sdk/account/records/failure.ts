/** Of a request, or of the app itself. */
export interface Failure {
  message?: string;
  status?: number;
  /** The reply. */
  error?: { error?: BackendError } | null;
}

interface BackendError {
  error_id?: string;
  message?: string;
}

/** What the back end says of it: nothing where a proxy has answered with a page, which leaves the parser's own error. */
export function getBackendError(failure: Failure | null | undefined): BackendError | undefined {
  const error = failure?.error?.error;
  return error instanceof Error ? undefined : error;
}

export function getReason(failure: Failure): string | undefined {
  return getBackendError(failure)?.message;
}
