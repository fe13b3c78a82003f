// biome-ignore lint/suspicious/noExplicitAny: each action answers with a value of its own
type Callback = ((value: any) => void) | null | undefined;

/** The one entry of native calls. The answer never comes before the call has returned. */
export function exec(_success: Callback, failure: Callback, service: string, _action: string, _args: unknown[]): void {
  setTimeout(() => failure?.(`No native service '${service}'`));
}
