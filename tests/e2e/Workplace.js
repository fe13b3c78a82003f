import { exec } from "node:child_process";
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { Exchange, listen } from "../../server/Exchange.js";
import { sendFile } from "../../server/files.js";
import { SampleServices } from "../../server/odata/SampleServices.js";
import { OUT } from "../../tools/output.js";

export const snippetsOf = (guide, language) =>
  Array.from(
    readFileSync(guide, "utf8").matchAll(new RegExp(`\`\`\`${language}\\n(.*?)\`\`\``, "gs")),
    ([, text]) => text,
  );

/** Puts a part of a JSON file into the whole; lists grow. */
function merge(whole, part) {
  if (Array.isArray(whole)) return [...whole, ...part];
  if (typeof whole !== "object") return part;
  const merged = Object.entries(part).map(([key, value]) => [key, key in whole ? merge(whole[key], value) : value]);
  return { ...whole, ...Object.fromEntries(merged) };
}

/** A developer's folder: the app "orders", and beside it this repository as "vek". */
export class Workplace {
  #root = mkdtempSync(path.join(tmpdir(), "vek-guide-"));
  #server;

  constructor() {
    symlinkSync(path.resolve(), this.pathOf("vek"), "junction");
  }

  pathOf(...names) {
    return path.join(this.#root, ...names);
  }

  write(files) {
    for (const [name, text] of Object.entries(files)) {
      mkdirSync(path.dirname(this.pathOf("orders", name)), { recursive: true });
      writeFileSync(this.pathOf("orders", name), text);
    }
  }

  replace(name, part, replacement) {
    this.write({ [name]: this.read(name).replace(part, replacement) });
  }

  read(name, folder = "orders") {
    return readFileSync(this.pathOf(folder, name), "utf8");
  }

  /** Writes the snippets that stand under a file's name; of two scripts of one name, that in the language. */
  follow(guide, language) {
    const snippets = readFileSync(guide, "utf8").matchAll(/^`([\w./]+)`\n\n```\w+\n(.*?)```/gms);
    const files = new Map();
    for (const [, name, text] of snippets) {
      const there = files.get(name) ?? (existsSync(this.pathOf("orders", name)) && this.read(name));
      const isPart = there && name.endsWith(".json");
      files.set(name, isPart ? JSON.stringify(merge(JSON.parse(there), JSON.parse(text))) : text);
    }
    const other = language === "ts" ? ".js" : ".ts";
    const isReplaced = (name) => name.endsWith(other) && files.has(`${name.slice(0, -2)}${language}`);
    this.write(Object.fromEntries([...files].filter(([name]) => !isReplaced(name))));
  }

  /** Gives what the type checker says. */
  checkTypes() {
    const command = `npx tsc --project ${JSON.stringify(this.pathOf("orders"))}`;
    return new Promise((resolve) => exec(command, (error, output) => resolve(output || (error?.message ?? ""))));
  }

  /**
   * Serves a folder with the sample services, as if the framework had been copied and the packages installed into it, and
   * gives its address.
   */
  async serve(folder) {
    const services = new SampleServices();
    this.#server = await listen(0, async (request, response) => {
      const exchange = new Exchange(request, response);
      if (await services.answer(exchange)) return;
      const [, top] = exchange.path.split("/");
      const source = { resources: OUT, node_modules: "." }[top] ?? this.pathOf(folder);
      if (!(await sendFile(exchange, source, exchange.path))) exchange.send(404);
    });
    return this.#server.url;
  }

  remove() {
    this.#server?.close();
    unlinkSync(this.pathOf("vek"));
    rmSync(this.#root, { recursive: true });
  }
}
