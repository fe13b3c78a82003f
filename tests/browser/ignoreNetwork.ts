import { commands } from "vitest/browser";

// Once in each page, which keeps this from file to file.
await commands.ignoreNetwork();
