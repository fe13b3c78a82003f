import { vi } from "vitest";

// Test files share their process, but nothing else: each has modules, a server and a browser of its own.
vi.resetModules();
