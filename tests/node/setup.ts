import { vi } from "vitest";

// In a page the loader makes the global `vek`, on which modules publish themselves.
globalThis.vek ??= { ui: {}, util: {} } as Vek;

// Node cannot load texts the way a page does: the rule language gets its English ones straight from the files.
vi.mock("vek/rules/ui/parser/infrastructure/locale/loadBundle", () => import("./vek/rules/englishTexts"));
