import type { ClassicDescriptor, ScreenData } from "./screens/types";

/** The client itself has no such screens. */
const builders = new Map<string, (context?: ScreenData) => ClassicDescriptor>();

/** Classic screens whose fields depend on the context. */
const dynamicScreens = {
  getScreen: (screenId: string, context?: ScreenData): ClassicDescriptor | undefined =>
    builders.get(screenId)?.(context),
};

declare global {
  interface VekLogonNamespace {
    DynamicScreens: typeof dynamicScreens;
  }
}

vek.logon ??= {} as VekLogonNamespace;
vek.logon.DynamicScreens = dynamicScreens;

export default dynamicScreens;
