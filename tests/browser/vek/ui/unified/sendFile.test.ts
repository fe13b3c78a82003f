/*
 * Uploads a small file with sendFile and checks both the result and what the server lists as its
 * last request. One test spoils what comes before the upload; the other looks at the header value
 * that carries the file's name.
 */
import sendFile from "vek/ui/unified/fileUploader/sendFile";
import { expect, onTestFinished, test, vi } from "vitest";
import { startService } from "../../../../odata/client";

type Service = ReturnType<typeof startService>;

/** An answer whose line breaks before anybody has read it. */
function breakOffNextAnswer() {
  const start = (body: ReadableStreamDefaultController) => body.error(new TypeError("network error"));
  // The call itself resolves with status 200; reading the body is what rejects. Later calls go to
  // the real fetch again.
  const fetching = vi.spyOn(window, "fetch").mockResolvedValueOnce(new Response(new ReadableStream({ start })));
  onTestFinished(() => fetching.mockRestore());
}

test.each<[string, (service: Service) => Promise<unknown>]>([
  ["the session has ended", (service) => service.behave("signOnByRedirect")],
  ["the line breaks while the session is being renewed", async () => breakOffNextAnswer()],
])("a file reaches its server also where %s", async (_, prepare) => {
  const service = startService("v2");
  await prepare(service);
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

test.each(["Prüfbericht.pdf".normalize("NFD"), "Łódź.pdf"])("a header can hold the file's name, %s", async (name) => {
  const { url } = startService("v2");
  const setHeader = vi.spyOn(XMLHttpRequest.prototype, "setRequestHeader");
  onTestFinished(() => setHeader.mockRestore());
  const [body, headers] = [new File(["text"], name), [{ name: "slug", value: name }]];
  const { signal } = new AbortController();
  const { status } = await sendFile({ url: `${url}Products`, body, headers, signal, onProgress() {} });
  // A header value may hold characters up to code 255, so the "Ł" of "Łódź.pdf" (code 321) would
  // make setRequestHeader throw. The value therefore goes percent-encoded, and composed: "u" plus
  // a combining mark arrives as "ü".
  expect([status, decodeURIComponent(setHeader.mock.calls[0][1])]).toEqual([403, name.normalize()]);
});
