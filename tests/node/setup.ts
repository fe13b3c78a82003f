// In a page the loader makes the global `vek`, on which modules publish themselves.
globalThis.vek ??= { ui: {}, util: {} } as Vek;
