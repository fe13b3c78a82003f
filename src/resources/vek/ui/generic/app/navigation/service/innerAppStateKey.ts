const NAME = "vek-iapp-state";
const IN_QUERY = new RegExp(`([?&])${NAME}=([^&]*)`);
/** Older addresses have the key as a segment of the path. */
const IN_PATH = [new RegExp(`(/)${NAME}=([^/?]*)`), new RegExp(`(^)${NAME}=([^/?]*)`)];

/** The key of an app's own state, as it stands in the app's hash. */
const innerAppStateKey = {
  read(hash: string): string | undefined {
    return [IN_QUERY, ...IN_PATH].map((form) => form.exec(hash)?.[2]).find(Boolean);
  },

  write(hash: string, key: string): string {
    const entry = `${NAME}=${key}`;
    if (IN_QUERY.test(hash)) return hash.replace(IN_QUERY, (_, separator) => separator + entry);
    const oldForm = IN_PATH.find((form) => form.test(hash));
    const rest = oldForm ? hash.replace(oldForm, "") : hash;
    return `${rest}${rest.includes("?") ? "&" : "?"}${entry}`;
  },
};

export default innerAppStateKey;
