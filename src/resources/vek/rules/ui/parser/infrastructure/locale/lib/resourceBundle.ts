import resourceBundleContext from "./resourceBundleContext";

const instance = {
  getString(code: string, params: unknown[] | null | undefined, bundleId: string): string {
    return resourceBundleContext.lib.getString(code, params, bundleId);
  },
};

export default { lib: { getInstance: () => instance } };
