import type { LogonContext } from "../../../container/logon/records";

/** What `vek.Settings.start` takes; nothing without a registration on a server. */
export function toConnectionData({
  registrationContext,
  applicationEndpointURL,
  applicationConnectionId,
}: LogonContext) {
  if (!registrationContext || !applicationEndpointURL) return undefined;
  const [scheme, , ...path] = applicationEndpointURL.split("/");
  return {
    keyZundLogonOperationContextConnectionData: {
      keyZundLogonConnectionDataApplicationSettings: {
        DeviceType: device.platform,
        DeviceModel: device.model,
        ApplicationConnectionId: applicationConnectionId,
      },
      keyZundLogonConnectionDataBaseURL: path.slice(0, -1).join("/"),
    },
    keyZundLogonOperationContextApplicationId: path.at(-1),
    keyZundLogonOperationContextBackendUserName: registrationContext.user,
    keyZundLogonOperationContextBackendPassword: registrationContext.password,
    keyZundLogonOperationContextSecurityConfig: registrationContext.securityConfig ?? "",
    keySSLEnabled: String(scheme === "https:"),
  };
}
