/** The back end wants to be told how JSON is written. */
export const JsonHttpOptions = {
  headers: { 'Content-Type': 'application/json; charset=utf-8' },
};
