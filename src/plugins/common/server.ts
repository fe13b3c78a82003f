// The mobile platform server that holds the registration.
import type { RequestResult } from "../../container/calls";
import type { LogonContext, RegistrationContext } from "../../container/logon/records";
import { ask, failWith } from "./callbacks";

export const serverError = (statusText: string, statusCode = 0) => ({ statusCode, statusText });

/** For the log. What the server itself says of a refusal has no status, and may be a text. */
export function describeSettingFailure(failure: unknown): string {
  const { statusCode = "", statusText = JSON.stringify(failure) } = Object(failure);
  return `Failed to get setting. Status code${statusCode} text: ${statusText}`;
}

/** Shows the unlock screen first, if the vault is locked. */
export const unlock = (): Promise<LogonContext> => ask((success, error) => vek.Logon.unlock(success, error));

export const unlockForRequest = (): Promise<LogonContext> => unlock().catch(failWith(serverError("Logon failed")));

/** A default port stays in the address when the registration names it. */
export function originOf({ https, serverHost, serverPort }: RegistrationContext): string {
  const port = serverPort && serverPort !== "0" ? `:${serverPort}` : "";
  return `${String(https) === "true" ? "https" : "http"}://${serverHost}${port}`;
}

/** Where the server's services begin; ends with a slash. */
export function rootOf(context: RegistrationContext): string {
  return `${originOf(context)}${context.resourcePath ?? ""}${context.farmId ? `/${context.farmId}` : ""}/`;
}

/** The request proxy answers for every status. */
export function checkStatus(result: RequestResult): RequestResult {
  if (result.status >= 200 && result.status < 300) return result;
  throw serverError(`The server answered with the status ${result.status}`, result.status);
}
