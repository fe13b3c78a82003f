import { webRoot } from "../addresses";
import { Table } from "../database";
import { isStartPage, navigate } from "../webView";
import { contentTrial } from "./contentTrial";

/** The app's content: one page, which takes the place of the start page. */
export interface Content {
  revision?: string;
  page: string;
}

export const CONTENT_PAGE = `${webRoot}container/index-remote.html`;
export const contents = new Table<Content>("app");

/** The content did not start, and is fetched anew even if the server has no other. */
export let hasFailed = false;

export function noteNewContent(): void {
  hasFailed = false;
}

/** Once there is content that starts, the start page only leads to it, and never becomes ready. */
export default async function enterContent(): Promise<void> {
  if (!isStartPage() || !(await contents.get("content"))) return;
  hasFailed = await contentTrial.isOpen();
  if (hasFailed) return contentTrial.end();
  navigate(CONTENT_PAGE);
  await new Promise(() => {});
}
