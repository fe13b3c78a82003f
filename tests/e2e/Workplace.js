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

export const snippetsOf = (guide, language) =>
  Array.from(
    readFileSync(guide, "utf8").matchAll(new RegExp(`\`\`\`${language}\\n(.*?)\`\`\``, "gs")),
    ([, text]) => text,
  );

/** "`manifest.json`", or "In `view/List.view.xml`, below `<Page`:", and the snippet after it. */
const STEP = /^(?:In )?`([\w./]+)`(?:, (above|below|in place of) `([^`]+)`:)?\n\n```\w+\n(.*?)```/gms;

/** Puts a part of a JSON file into the whole; lists grow. */
function merge(whole, part) {
  if (Array.isArray(whole)) return [...whole, ...part];
  if (typeof whole !== "object") return part;
  const merged = Object.entries(part).map(([key, value]) => [key, key in whole ? merge(whole[key], value) : value]);
  return { ...whole, ...Object.fromEntries(merged) };
}

/** A developer's folder: the app, and beside it this repository as "vek". */
export class Workplace {
  #root = mkdtempSync(path.join(tmpdir(), "vek-guide-"));

  constructor(app = "orders") {
    this.app = app;
    symlinkSync(path.resolve(), this.pathOf("vek"), "junction");
  }

  pathOf(...names) {
    return path.join(this.#root, ...names);
  }

  write(files) {
    for (const [name, text] of Object.entries(files)) {
      mkdirSync(path.dirname(this.pathOf(this.app, name)), { recursive: true });
      writeFileSync(this.pathOf(this.app, name), text);
    }
  }

  /** Copies a file of this repository. */
  copy(source, name) {
    this.write({ [name]: readFileSync(source, "utf8") });
  }

  delete(...names) {
    for (const name of names) unlinkSync(this.pathOf(this.app, name));
  }

  replace(name, part, replacement) {
    this.write({ [name]: this.read(name).replace(part, replacement) });
  }

  read(name, folder = this.app) {
    return readFileSync(this.pathOf(folder, name), "utf8");
  }

  /**
   * Does what a guide says, up to the given heading: writes the snippets that stand under a file's name, merges parts of
   * JSON files, and puts lines into a file. Of two scripts of one name, that in the language counts.
   */
  follow(guide, language, heading = "\0") {
    const [text] = readFileSync(guide, "utf8").split(`\n## ${heading}`);
    const other = language === "ts" ? ".js" : ".ts";
    const nameOfOther = (name) => name.replace(/\.[jt]s$/, other);
    for (const [, name, place, line, snippet] of text.matchAll(STEP)) {
      if (place) this.#insert(name, place, line, snippet);
      else if (name.endsWith(".json") && this.#has(name)) {
        this.write({ [name]: JSON.stringify(merge(JSON.parse(this.read(name)), JSON.parse(snippet))) });
      } else if (!name.endsWith(other) || !this.#has(name.replace(other, `.${language}`))) {
        this.write({ [name]: snippet });
        if (name.endsWith(language)) rmSync(this.pathOf(this.app, nameOfOther(name)), { force: true });
      }
    }
  }

  #has(name) {
    return existsSync(this.pathOf(this.app, name));
  }

  /** The line is the only one that contains the text. Files of the server are changed in a copy. */
  #insert(name, place, text, snippet) {
    const lines = (this.#has(name) ? this.read(name) : readFileSync(name, "utf8")).split("\n");
    const at = lines.findIndex((line) => line.includes(text));
    if (at < 0 || lines.slice(at + 1).some((line) => line.includes(text))) {
      throw new Error(`Not exactly one line of ${name} has: ${text}`);
    }
    lines.splice(at + Number(place === "below"), Number(place === "in place of"), snippet.replace(/\n$/, ""));
    this.write({ [name]: lines.join("\n") });
  }

  /** Gives what the type checker says. All cores are busy, and several threads would check much of it each. */
  checkTypes() {
    const command = `npx tsc --singleThreaded --project ${JSON.stringify(this.pathOf(this.app))}`;
    return new Promise((resolve) => exec(command, (error, output) => resolve(output || (error?.message ?? ""))));
  }

  /** The file that a page of the local server gets from here: the app's, or a changed one of the launchpad. */
  find(address, folder) {
    const name = address.replace(/\/$/, "/index.html");
    const own = `/${this.app}/`;
    const file = name.startsWith(own)
      ? this.pathOf(folder, name.slice(own.length))
      : this.pathOf(this.app, "server", name);
    return existsSync(file) ? file : undefined;
  }

  remove() {
    unlinkSync(this.pathOf("vek"));
    rmSync(this.#root, { recursive: true });
  }
}
