import connection, { type BusinessContexts } from "../connection";

const keyOf = (serviceUrl: string) => `vek.ui.fl.fieldExt.outdated.${serviceUrl.replace(/\/+$/, "")}`;

/** Custom fields are made in an app of their own, in another window. It marks the service that it has extended. */
export default {
  setServiceInvalid(serviceUrl: string): void {
    localStorage.setItem(keyOf(serviceUrl), "true");
  },

  isServiceOutdated: (serviceUrl: string): boolean => localStorage.getItem(keyOf(serviceUrl)) !== null,

  setServiceValid(serviceUrl: string): void {
    localStorage.removeItem(keyOf(serviceUrl));
  },

  async getBusinessContexts(serviceUrl: string, entityType?: string): Promise<BusinessContexts> {
    return connection.get().getBusinessContexts?.(serviceUrl, entityType) ?? { BusinessContexts: [] };
  },
};
