// Turns this page into the content that the app update has fetched. That page loads container.js by itself.
import { Table } from "./database";
import type { Content } from "./platform/AppUpdate";

void new Table<Content>("app").get("content").then((content) => {
  if (!content) return location.replace("../index.html");
  document.open();
  document.write(content.page);
  document.close();
});
