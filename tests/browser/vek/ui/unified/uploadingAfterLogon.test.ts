/*
 * Uploads one file after the server was told to redirect to a sign-on, and takes the refused POST
 * at the end of the server's list as proof that the file request itself got through.
 */
import sendFile from "vek/ui/unified/fileUploader/sendFile";
import { expect, test } from "vitest";
import { startService } from "../../../../odata/client";

test("a file reaches its server also where the session has ended", async () => {
  const service = startService("v2");
  await service.behave("signOnByRedirect");
  const { signal } = new AbortController();
  const file = new File(["text"], "a.txt");
  const answer = await sendFile({ url: `${service.url}Products`, body: file, headers: [], signal, onProgress() {} });
  // This server wants a token.
  expect([answer.success, answer.status, (await service.requests()).at(-1)]).toEqual([
    false,
    403,
    "refused POST Products",
  ]);
});
