import { fileNameOf } from "../../../container/http/fileName";
import type MessageBundle from "../../dortex-plugin-i18n/www/MessageBundle";
import utils from "./Utils";

export default {
  /** Stores the content in the download folder and hands it to the system, which opens it with a fitting app. */
  downloadFile(url: string, bundle: MessageBundle, error: (event: ErrorEvent) => void): void {
    download(url, bundle.get("attachment")).catch((failure) =>
      error(new ErrorEvent("error", { message: String(failure), error: failure })),
    );
  },
};

async function download(url: string, defaultName: string): Promise<void> {
  const response = await fetch(url, { credentials: "include" });
  if (!response.ok) throw new Error(`Download failed with status ${response.status}`);
  const name = fileName(response, defaultName);
  const path = utils.DOWNLOAD_FOLDER + name;
  await container.files.write(path, await response.blob());
  const link = Object.assign(document.createElement("a"), { href: await container.files.toURL(path), download: name });
  link.click();
  URL.revokeObjectURL(link.href);
}

function fileName({ headers, url }: Response, defaultName: string): string {
  const name = fileNameOf(url, headers.get("content-disposition")) || defaultName;
  const { extensionOf, isInName } = utils.mimeExtensionsTable;
  const extension = extensionOf(headers.get("content-type") ?? "");
  // Many servers send documents as what they are made of, such as a spreadsheet as "application/zip".
  return extension && !isInName(name) ? `${name}.${extension}` : name;
}
