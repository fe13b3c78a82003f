// The platform has two names: the bridge's id, and the name in the device information. Each is read in one way, here.

export const isAndroid = (): boolean => container.platformId === "android";
export const isIOS = (): boolean => container.platformId === "ios";
export const isWindows = (): boolean => container.platformId.startsWith("windows");

/** Older Apple devices give their kind as their platform. */
const DEVICE_NAMES = { android: /^android/i, ios: /^i(os|phone|pad|pod)/i, windows: /^windows/i };

export const isAndroidDevice = (): boolean => DEVICE_NAMES.android.test(device.platform);
export const isIOSDevice = (): boolean => DEVICE_NAMES.ios.test(device.platform);
export const isWindowsDevice = (): boolean => DEVICE_NAMES.windows.test(device.platform);
export const isMobileDevice = (): boolean => isAndroidDevice() || isIOSDevice();
