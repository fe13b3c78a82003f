const TRANSIENT = "/#TRANSIENT#";

/** What a service has to say about a request that it has carried out. */
export const notices = {
  /** The target of those that tell of the request, not of the data, and are shown once. */
  TRANSIENT,

  of: (severity, message) => ({ severity, message, target: TRANSIENT }),

  headersFor: (/** @type {object[]} */ [first, ...details]) =>
    first && { "vek-message": asHeader({ ...first, details }) },
};

const asHeader = (record) =>
  JSON.stringify(record).replace(/[^ -~]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, "0")}`);
