import { spawn } from "node:child_process";
import { once } from "node:events";
import { createServer } from "node:net";
import { vi } from "vitest";

/**
 * A screen, a window manager, without which no page has the focus, and the driver that starts the browser.
 * They end when their input does: also when this process is killed. Without a graphics card, the browser's compositor now
 * and then crashes in the software that stands in for one, so the browser does without it.
 */
const PROGRAMS = `
  export WEBKIT_DISABLE_COMPOSITING_MODE=1
  Xvfb -displayfd 1 -screen 0 1280x900x24 | {
    read -r display
    export DISPLAY=":$display"
    openbox &
    WebKitWebDriver --port="$1"
  } &
  read -r _
  kill 0`;

/** Gives what nobody has caught in the page since it was last asked. */
const TAKE_ERRORS = `
  if (!globalThis.uncaughtErrors) {
    globalThis.uncaughtErrors = [];
    const keep = (error) => uncaughtErrors.push(error + "\\n" + error?.stack);
    // Without an error it is the browser's own notice, such as that of a late ResizeObserver.
    addEventListener("error", ({ error }) => error && keep(error));
    addEventListener("unhandledrejection", ({ reason }) => keep(reason));
  }
  return uncaughtErrors.splice(0);`;

/** Whether an element stands still, and not beside the window, as in a page that is about to slide in. */
const IS_AT_REST = `
  const place = () => arguments[0].getBoundingClientRect();
  const { x, y, width } = place();
  const isBeside = x + width <= 0 || x >= innerWidth;
  const nextFrame = () => new Promise(requestAnimationFrame);
  return nextFrame().then(nextFrame).then(() => !isBeside && place().x === x && place().y === y);`;

/** A window of WebKitGTK's own small browser. What a user does there waits until it can be done. */
export class WebKit {
  /** What nobody has caught in the pages. @type {string[]} */
  errors = [];
  #programs;
  #driver;
  #session = "";

  constructor(port) {
    this.#programs = spawn("sh", ["-c", PROGRAMS, "sh", port], { detached: true, stdio: ["pipe", "ignore", "ignore"] });
    this.#driver = `http://127.0.0.1:${port}`;
  }

  /** Nothing where the browser doesn't start, as in a container that forbids its sandbox. */
  static async open() {
    const browser = new WebKit(await findFreePort());
    try {
      await patiently(() => browser.#send("GET", "/status"));
      const { sessionId } = await browser.#send("POST", "/session", { capabilities: {} });
      browser.#session = `/session/${sessionId}`;
      return browser;
    } catch (error) {
      console.log(`WebKit doesn't start here, and is left out: ${error.message}`);
      await browser.close();
    }
  }

  goTo(url) {
    return this.#post("/url", { url });
  }

  goBack() {
    return this.#post("/back");
  }

  press(selector) {
    return this.#onScreen(async () => {
      const element = await this.#find(selector);
      if (!(await this.evaluate(IS_AT_REST, element))) throw new Error(`${selector} never rests.`);
      await this.#post(`${pathOf(element)}/click`);
    });
  }

  fill(selector, text) {
    return this.#onScreen(async () => {
      const field = pathOf(await this.#find(selector));
      await this.#post(`${field}/clear`);
      await this.#post(`${field}/value`, { text });
    });
  }

  /** Shows markup in a page of the server's, whatever that is. */
  async show(url, markup) {
    await this.goTo(url);
    await this.evaluate("document.open(); document.write(arguments[0]); document.close();", markup);
  }

  /** Real keys, for what has the focus. */
  async type(keys) {
    const strokes = [...keys].flatMap((value) => ["keyDown", "keyUp"].map((type) => ({ type, value })));
    await this.#post("/actions", { actions: [{ type: "key", id: "keyboard", actions: strokes }] });
  }

  sees(text) {
    return this.#onScreen(async () => {
      if (!(await this.#readScreen()).includes(text)) throw new Error(`"${text}" isn't in sight.`);
    });
  }

  /** In the page, or in the screen that has been used last. */
  evaluate(script, ...args) {
    return this.#post("/execute/sync", { script, args });
  }

  async close() {
    this.#programs.stdin.end();
    await once(this.#programs, "exit");
  }

  /** Acts in the client's topmost screen, or in the page while there is none. */
  async #onScreen(act) {
    const tryOnce = async () => {
      await this.#post("/frame", { id: null });
      this.errors.push(...(await this.evaluate(TAKE_ERRORS)));
      const [screen] = await this.#post("/elements", selecting(".vekNativeWindow:last-of-type iframe"));
      if (screen) {
        await this.#post("/frame", { id: screen });
        this.errors.push(...(await this.evaluate(TAKE_ERRORS)));
      }
      await act();
    };
    try {
      await patiently(tryOnce);
    } catch (cause) {
      throw new Error(`${cause.message}\nThe screen shows:\n${await this.#readScreen()}`, { cause });
    }
  }

  #readScreen() {
    return this.evaluate("return document.body.innerText");
  }

  #find(selector) {
    return this.#post("/element", selecting(selector));
  }

  #post(path, body = {}) {
    return this.#send("POST", this.#session + path, body);
  }

  async #send(method, path, body) {
    const response = await fetch(this.#driver + path, { method, body: JSON.stringify(body) });
    const { value } = await response.json();
    if (!response.ok) throw new Error(`${path} ${JSON.stringify(body)}: ${value.error}. ${value.message}`);
    return value;
  }
}

const pathOf = (element) => `/element/${element["element-6066-11e4-a52e-4f735466cecf"]}`;

const selecting = (value) => ({ using: "css selector", value });

const patiently = (act) => vi.waitFor(act, { timeout: 60_000, interval: 100 });

async function findFreePort() {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = /** @type {import("node:net").AddressInfo} */ (server.address());
  server.close();
  return port;
}
