import type { AuthEntry } from "../../../../../../container/logon/records";
import type { LogonView, ScreenData } from "../screens/types";
import { discover, INVALID_CONFIG } from "./discovery";
import type { LogonFailure, ProvidedContext } from "./types";

interface DiscoveredServer {
  host?: string;
  port?: string | number;
  protocol?: string;
  resourcePath?: string;
  farmId?: string;
  auth?: AuthEntry[];
}

/** Asks for the user's e-mail address until the discovery service knows a server for it, or the user gives up. */
export default function askForServer(
  view: LogonView,
  context: ProvidedContext,
  found: (settings: ProvidedContext) => void,
  givenUp: (reason?: LogonFailure) => void,
): void {
  let isOver = false;
  const notify = (key: string) => isOver || view.showNotification(key);

  const onAnswer = (answer: unknown) => {
    const settings = toSettings(Object(answer));
    if (!settings) notify(INVALID_CONFIG);
    else if (!isOver) {
      isOver = true;
      found(settings);
    }
  };
  const onsubmit = ({ email = "" }: ScreenData) => {
    const version = context.plazeoAppVersion ?? "1.0";
    const appConfigID = `${context.plazeoAppID ?? vek.Logon.applicationId}${version && `:${version}`}`;
    if (/.@./.test(email)) discover({ email, appConfigID, host: context.plazeoHost }, onAnswer, notify);
    else notify("ERR_INVALID_EMAIL");
  };
  const giveUp = (reason?: object) => {
    if (isOver) return;
    isOver = true;
    view.close(null, true);
    givenUp(reason);
  };
  view.showScreen("SCR_ENTER_EMAIL", { onsubmit, oncancel: giveUp, onerror: giveUp }, context as ScreenData);
}

function toSettings({
  host,
  port,
  protocol,
  resourcePath,
  farmId,
  auth,
}: DiscoveredServer): ProvidedContext | undefined {
  if (!host || !port || !protocol) return;
  return {
    serverHost: host,
    serverPort: port,
    https: String(protocol).toLowerCase() !== "http",
    ...(resourcePath && { resourcePath }),
    ...(farmId && { farmId }),
    ...(auth && { auth }),
  };
}
