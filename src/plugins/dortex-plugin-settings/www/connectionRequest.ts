// Requests for this device's application connection.

import type { RequestResult } from "../../../container/calls";
import type { RegistrationContext } from "../../../container/logon/records";
import { ask, failWith } from "../../common/callbacks";
import { isWindows } from "../../common/platform";
import { originOf, rootOf, serverError, unlock, unlockForRequest } from "../../common/server";

const JSON_TYPE = "application/json";
/** Seconds. The way to the launchpad waits for an answer, and a server behind a closed company network gives none. */
const TIME_LIMIT = 15;

/** Gives the server's answer whatever its status. */
export async function _sendRequest(method: string, headers = {}, body?: string): Promise<RequestResult> {
  const { registrationContext: context = {}, applicationConnectionId } = await unlockForRequest();
  if (!applicationConnectionId) throw serverError("Gateway not supported for settings");
  const url = await _getConnectionURL(context, applicationConnectionId);
  return send(context, method, url, { "Content-Type": JSON_TYPE, ...headers }, body);
}

/** Asks the server for a further connection of this app. */
export async function createConnection(properties: object): Promise<RequestResult> {
  const { registrationContext: context = {} } = await unlockForRequest();
  const url = await getConnectionsURL(context);
  return send(context, "POST", url, { "Content-Type": JSON_TYPE }, JSON.stringify(properties));
}

/** Whether the service that keeps this app's connections answers. While it doesn't, a proxy may have said what it likes. */
export async function isServiceThere(): Promise<boolean> {
  const { registrationContext: context = {} } = await unlockForRequest();
  const { status } = await send(context, "GET", (await getConnectionsURL(context)).replace(/\/Connections$/, ""));
  return status >= 200 && status < 300;
}

async function _getConnectionURL(context: RegistrationContext, connectionId: string): Promise<string> {
  return `${await getConnectionsURL(context)}('${connectionId}')`;
}

async function getConnectionsURL(context: RegistrationContext): Promise<string> {
  const named = context.serviceVersionForRegistration?.toLowerCase() || (await _getServiceVersion());
  const version = /^v\d/i.test(named) ? named : "latest";
  return `${rootOf(context)}odata/applications/${version}/${vek.Logon.applicationId}/Connections`;
}

async function _getServiceVersion(): Promise<string> {
  const { registrationContext: context = {} } = await unlock().catch(
    failWith(serverError("Get Service version failed")),
  );
  const { responseText = "" } = await send(context, "GET", `${originOf(context)}/mobileservices/management/versions`);
  try {
    return String(JSON.parse(responseText)?.services?.onboarding);
  } catch {
    // Older servers answer with an error page.
    return "latest";
  }
}

async function send(context: RegistrationContext, method: string, url: string, moreHeaders = {}, body?: string) {
  const headers = { Accept: JSON_TYPE, ...moreHeaders };
  if (isWindows()) {
    const { user, password } = context;
    return ask<RequestResult>((success, error) =>
      vek.AuthProxy.sendRequest(method, url, headers, body, success, error, user, password, TIME_LIMIT),
    );
  }
  const text = await ask<string>((success, error) => vek.Logon.getConfiguration(success, error, "authentication"));
  const authentication = { ...JSON.parse(text), handleChallenges: true };
  return ask<RequestResult>((success, error) =>
    vek.AuthProxy.sendRequest2(method, url, headers, body, success, error, TIME_LIMIT, authentication),
  );
}
