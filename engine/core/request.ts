type Parameters = Record<string, string | undefined>;

let hashText: string | undefined;
let hashParams: Parameters = {};
let searchParams: Parameters | undefined;

/** The parameters of the page's address, as they stand there: nothing is decoded. */
export const request = {
  getHashStr(): string {
    return location.hash;
  },

  /** The pairs after "#". They are read anew whenever that text has changed. */
  getHashParams(): Parameters {
    if (hashText !== location.hash) {
      hashText = location.hash;
      hashParams = parse(hashText, ',');
    }
    return hashParams;
  },

  getHashParam(name: string): string | undefined {
    return request.getHashParams()[name];
  },

  getSearchStr(): string {
    return location.search;
  },

  /** The pairs after "?". They are read once. */
  getSearchParams(): Parameters {
    searchParams ??= parse(location.search, '&');
    return searchParams;
  },

  getSearchParam(name: string): string | undefined {
    return request.getSearchParams()[name];
  },
};

function parse(text: string, separator: string): Parameters {
  const params: Parameters = Object.create(null);
  for (const pair of text.slice(1).split(separator)) {
    const [name, value] = pair.split('=');
    params[name] = value;
  }
  return params;
}
