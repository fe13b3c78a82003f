import { Table } from "./database";

const NOT_FOUND = 1;

const table = new Table<Blob>("files");

/** The app's private files, by absolute path. Folders need no creating. A missing file fails with `code` 1. */
export const files = {
  dataFolder: "/data/",
  temporaryFolder: "/temp/",

  async exists(path: string): Promise<boolean> {
    return (await table.get(path)) !== undefined;
  },

  async read(path: string): Promise<Blob> {
    const content = await table.get(path);
    if (!content) throw Object.assign(new Error(`No file '${path}'`), { code: NOT_FOUND });
    return content;
  },

  async readText(path: string): Promise<string> {
    return (await files.read(path)).text();
  },

  write(path: string, content: string | Blob): Promise<void> {
    return table.put(path, typeof content === "string" ? new Blob([content]) : content);
  },

  /** Creates the file when it is missing. */
  async append(path: string, text: string): Promise<void> {
    await table.update(path, (content) => new Blob([content ?? "", text]));
  },

  async move(from: string, to: string): Promise<void> {
    await files.write(to, await files.read(from));
    if (from !== to) await files.remove(from);
  },

  /** A missing file is no failure. */
  remove(...paths: string[]): Promise<void> {
    return table.delete(...paths);
  },

  /** The paths of all files in and below a folder. */
  async list(folder: string): Promise<string[]> {
    const prefix = folder.replace(/\/?$/, "/");
    return (await table.keys()).filter((path) => path.startsWith(prefix));
  },

  /** An address under which this page can show the file, typed by its ending. */
  async toURL(path: string): Promise<string> {
    const content = await files.read(path);
    const type = /\.html?$/.test(path) ? "text/html;charset=utf-8" : content.type;
    return URL.createObjectURL(new Blob([content], { type }));
  },
};
