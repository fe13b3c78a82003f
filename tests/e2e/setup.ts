import { vi } from "vitest";

// Each test file gets its modules anew, and with them a server that knows of nothing.
vi.resetModules();
