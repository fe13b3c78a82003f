import { cdp } from "vitest/browser";

/** Takes commands for what only the browser itself can do. */
const browser = () => cdp() as unknown as { send(command: string, parameters: object): Promise<void> };

export default browser;
