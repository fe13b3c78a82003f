const TAG = "NUVRA_CLIENT";

export default {
  debug: (message: string, tag = TAG) => vek.Logger.debug(message, tag),
  info: (message: string) => vek.Logger.info(message, TAG),
  warn: (message: string) => vek.Logger.warn(message, TAG),
  error: (message: string) => vek.Logger.error(message, TAG),
};

export function describe(error: unknown): string {
  if (error instanceof Error) return String(error);
  try {
    return JSON.stringify(error);
  } catch {
    return String(error);
  }
}
