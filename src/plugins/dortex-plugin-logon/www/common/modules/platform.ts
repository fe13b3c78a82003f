/** The device's platform name in lower case, such as "android". */
export const platformName = (): string => device.platform.toLowerCase();

export const isMobile = (): boolean => ["ios", "android"].includes(platformName());

export { isWindows } from "../../../../common/platform";
