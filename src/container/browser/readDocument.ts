import { webRoot } from "../addresses";
import { decodeText, toBase64 } from "../bytes";
import { handToSystem } from "../ui/element";
import { isViewable } from "./isViewable.js";
import { isPicture, picturePage } from "./picturePage.js";

/** How a frame shows a document that a page has made. A "page" is markup with an agent that speaks for it. */
export type Document = { page: string } | { address: string };

const BYTES_OF_DECLARATIONS = 1024;
const AGENT = `<script src="${webRoot}container/agent.js"></script>`;

/** Gives nothing where the document has been saved, since no frame can show it. */
export async function readDocument(address: string): Promise<Document | undefined> {
  const [answer] = await Promise.allSettled([fetch(address).then((response) => response.blob())]);
  if (answer.status === "rejected") return { address };
  const { value: content } = answer;
  if (!isViewable(content.type)) {
    handToSystem(new File([content], "document", { type: content.type }));
    return undefined;
  }
  const isSeen = isPicture(content.type);
  if (!isSeen && !content.type.includes("html")) return { address };
  const bytes = new Uint8Array(await content.arrayBuffer());
  if (isSeen) return { page: AGENT + picturePage(content.type, toBase64(bytes)) };
  const declarations = decodeText(bytes.slice(0, BYTES_OF_DECLARATIONS), "");
  const page = decodeText(bytes, content.type.includes("charset") ? content.type : declarations);
  return { page: AGENT + page };
}
