import { readdirSync, rmSync, statSync } from "node:fs";
import path from "node:path";
import { compileApp } from "./app.js";

const ROOT = "dist/apps";

/** An app that the local server shows while its author works on it. */
export class AppInWork {
  #folder;
  #state = "";
  /** @type {Promise<void>} */
  #written = Promise.resolve();

  constructor(folder) {
    this.#folder = folder;
    this.path = `/${path.basename(folder)}/`;
  }

  /** Writes it anew if a file has changed. Gives the folder in which its path leads to it. */
  async update() {
    const state = describe(this.#folder).join();
    if (state !== this.#state) {
      this.#state = state;
      const write = () => {
        rmSync(ROOT + this.path, { recursive: true, force: true });
        return compileApp(this.#folder, ROOT + this.path);
      };
      this.#written = this.#written.then(write, write);
    }
    await this.#written;
    return ROOT;
  }
}

const describe = (folder) =>
  readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    const file = path.join(folder, entry.name);
    if (entry.isDirectory()) return entry.name === "node_modules" ? [] : describe(file);
    return `${file} ${statSync(file).mtimeMs}`;
  });
