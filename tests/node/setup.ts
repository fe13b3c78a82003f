import { afterAll, vi } from "vitest";

// Test files share their process, but nothing else: each gets its modules anew.
vi.resetModules();
afterAll(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// In a page the loader makes the global `vek`, on which modules publish themselves.
globalThis.vek = { ui: {}, util: {} } as Vek;

// Node cannot load texts the way a page does: the rule language gets its English ones straight from the files.
vi.mock("vek/rules/ui/parser/infrastructure/locale/loadBundle", () => import("./vek/rules/englishTexts"));
