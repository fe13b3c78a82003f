export const isWindows = (): boolean => container.platformId.startsWith("windows");

export const isIOSDevice = (): boolean => ["iPhone", "iPad", "iPod touch", "iOS"].includes(device.platform);

export const isAndroidDevice = (): boolean => device.platform === "Android";
