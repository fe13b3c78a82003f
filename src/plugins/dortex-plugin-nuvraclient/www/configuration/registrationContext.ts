import { isAndroidDevice, isWindowsDevice } from "../../../common/platform";
import { text } from "../client";
import { systemVersion } from "../platform";
import { type AppConfig, pick, type StartContext } from "./appConfig";

const ADDRESS = /^(.*?):\/\/(\[[^\]]*\]|[^:/?#]*)(?::([^/?#]*)\/?)?(.*)$/s;
const HIDDEN_FIELDS = ["serverHost", "resourcePath", "https", "serverPort", "farmId", "securityConfig"];
const HANDED_ON = [
  "auth",
  "farmId",
  "resourcePath",
  "refreshSAMLSessionOnResume",
  "refreshOAUTHSessionOnResume",
  "useLocalStorage",
  "communicatorId",
  "registrationServiceVersion",
  "appName",
  "dataVaultType",
];

/** Derives from a valid configuration what the logon controller registers with. */
export function fillRegistrationContext({ appConfig, korvConfig }: StartContext): void {
  const [, scheme = "", serverHost, port, rest] = appConfig.nuvraURL?.match(ADDRESS) ?? [];
  appConfig.endpointSuffix = port === undefined ? rest : `/${rest}`;
  appConfig.isForKorv = appConfig.nuvraURLIsKorv;
  if (appConfig.useLocalStorage && (isWindowsDevice() || (isAndroidDevice() && systemVersion() < 4.3))) {
    appConfig.useLocalStorage = false;
  }
  if (appConfig.multiUser && (!appConfig.nuvraURLIsKorv || isAndroidDevice())) appConfig.multiUser = false;

  Object.assign(korvConfig, {
    https: scheme.toLowerCase() === "https",
    serverHost,
    serverPort: port ?? "",
    appName: text("app_name"),
    ...(appConfig.nuvraURLIsKorv && { communicatorId: "REST" }),
    ...pick(appConfig, HANDED_ON),
    custom: { hiddenFields: [...HIDDEN_FIELDS], ...lookOfScreens(appConfig), ...pick(appConfig, ["disablePasscode"]) },
  });
  const { telvarroute, multiUser, allowSavingFormCredentials } = appConfig;
  if (telvarroute) korvConfig.resourcePath = telvarroute;
  if (multiUser || multiUser === false) korvConfig.multiUser = Boolean(multiUser);
  if (allowSavingFormCredentials !== undefined) korvConfig.allowSavingFormCredentials = allowSavingFormCredentials;
}

export const lookOfScreens = (config: AppConfig): Record<string, unknown> => ({
  backgroundImage: "img/background.jpg",
  ...pick(config, ["backgroundImage", "styleSheet", "hideLogoCopyright", "copyrightLogo", "copyrightMsg", "theme"]),
});
