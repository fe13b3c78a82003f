// Turns this page into the content that the app update has fetched. That page loads container.js by itself.
import { Table } from "./database";
import { contentTrial } from "./platform/contentTrial";
import type { Content } from "./platform/enterContent";

async function showContent(): Promise<void> {
  const content = await new Table<Content>("app").get("content");
  // The start page knows what to do about content that has not started.
  if (!content || (await contentTrial.isOpen())) return location.replace("../index.html");
  await contentTrial.begin();
  document.open();
  document.write(content.page);
  document.close();
}

void showContent();
