import { toFilteredJSON } from "../../dortex-plugin-logon/www/common/modules/secrets";

const TAG = "NUVRA_CLIENT";

export default {
  debug: (message: string, tag = TAG) => vek.Logger.debug(message, tag),
  info: (message: string) => vek.Logger.info(message, TAG),
  warn: (message: string) => vek.Logger.warn(message, TAG),
  error: (message: string) => vek.Logger.error(message, TAG),
};

/** A logon that fails may hand over a whole context, or the record of its screen. */
export function describe(error: unknown): string {
  if (error instanceof Error) return String(error);
  try {
    return toFilteredJSON(error);
  } catch {
    return String(error);
  }
}
