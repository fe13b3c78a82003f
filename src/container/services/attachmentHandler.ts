import { isWebAddress } from "../addresses";
import { fileNameOf } from "../http/fileName";
import { headerOf, isSuccess, NetworkFailure, relay } from "../http/relay";
import { Refusal, type Service } from "../Service";
import { handToSystem } from "../ui/element";

const FAILURE_CODES: Partial<Record<NetworkFailure["kind"], string>> = {
  timeout: "-1001",
  unknownHost: "-1003",
  offline: "-1009",
};

export const attachmentHandler: Service<"AttachmentHandler"> = {
  describe: (error) => ({
    errorcode: (error instanceof NetworkFailure && FAILURE_CODES[error.kind]) || "-1004",
    errormessage: error.message,
  }),
  actions: {
    /** The browser's download is the way to other apps. */
    async openDocumentWithOtherApps(url) {
      if (!isWebAddress(url)) throw new Refusal("openIAB");
      const answer = await relay({ method: "GET", url });
      const type = headerOf(answer, "content-type") ?? "";
      if (!isSuccess(answer) || type.includes("html")) throw new Refusal("openIAB");
      const name = fileNameOf(answer.url, headerOf(answer, "content-disposition"));
      handToSystem(new File([await answer.content.blob()], name || "document", { type }));
    },
    vekauthenticator(link) {
      if (!link.startsWith("vekauthenticator:"))
        throw new Refusal({ errorcode: "-1002", errormessage: "Unsupported link" });
      handToSystem(link);
    },
  },
};
