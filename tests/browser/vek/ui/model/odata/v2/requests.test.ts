/*
 * Runs the v2 model in a browser against a service whose answers can be rigged, held back or
 * refused, and compares what the service was sent with what the callbacks heard. A test gets model
 * and service from `connect`, prepares the answer, lets the model send, and then reads the log or
 * the outcome. That order matters: an answer must be rigged before the request that uses it, and a
 * held one released before its outcome is awaited. `outcome` turns a pair of callbacks into one
 * promise that is fulfilled on failure too, so errors are matched like data.
 */
import OData from "vek/ui/model/odata/client/OData";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { own } from "../../../../../show";
import { type Any, connect, next, outcome, rowsAt, textsOf, until } from "./shop";

const create = (model: Any) => outcome((callbacks) => model.create("/Suppliers", { Name: "N" }, callbacks));
const POST = 'POST Suppliers {"Name":"N"}';
/**
 * Status 0 stands for a request that ended without any HTTP answer, so the same object fits
 * whether it was aborted before or after it was sent.
 */
const ABORTED = { message: "Request aborted", statusCode: 0 };

test("changes share one token, also between models, and are sent again once when it is stale", async () => {
  const { model, service } = connect({ useBatch: false });
  // Two creates at once and a third from another model on the same URL leave a single HEAD in the
  // log, so neither the parallel call nor the second model fetches a token of its own.
  await Promise.all([create(model), create(model)]);
  await create(own(new ODataModel({ serviceUrl: service.url, useBatch: false })));
  expect(await service.requests()).toEqual(["HEAD", POST, POST, POST]);

  await service.call("expireToken");
  const sent = vi.fn();
  // Both creates are refused and repeated, yet the event is expected twice and not four times: a
  // repetition is not announced as a new request.
  model.attachRequestSent(sent);
  expect(await Promise.all([create(model), create(model)])).toMatchObject([{ Name: "N" }, { Name: "N" }]);
  expect(sent).toHaveBeenCalledTimes(2);

  const required = { status: 403, headers: { "x-csrf-token": "required" } };
  // The first refusal meets the original request and the second its repetition. The 403 then has
  // to reach the caller, as a further attempt would succeed and hide it.
  for (const _attempt of [1, 2]) await service.call("rig", "POST", required);
  expect(await create(model)).toMatchObject({ statusCode: 403 });
});

test("a model whose stale token is refused while another model fetches a new one gets one as well", async () => {
  const { model, service } = connect({ useBatch: false });
  const other = own(new ODataModel({ serviceUrl: service.url, useBatch: false }));
  // Each model needs a token of its own before the expiry, otherwise one of them would simply
  // fetch its first token and never send a stale one.
  for (const each of [model, other]) await create(each);
  await service.call("expireToken");
  // Holding the HEAD keeps the new token back until both POSTs have been refused. Without it the
  // second model might already send the fresh token.
  await service.hold("HEAD");
  const answers = Promise.all([create(model), create(other)]);
  const refused = async () => (await service.requests()).filter((each) => `${each}`.startsWith("refused"));
  await expect.poll(refused).toHaveLength(2);
  await service.release();
  expect(await answers).toMatchObject([{ Name: "N" }, { Name: "N" }]);
});

// A row holds the rigged answers, the log expected and whether token handling stays on. In the
// second row HEAD and GET both get 503, so the POST leaves without a token and is refused; the
// next HEAD is answered normally and the POST is repeated.
test.each([
  ["refuses HEAD", [["HEAD", 405]], ["HEAD", "GET", POST], true],
  [
    "is down for a moment",
    [
      ["HEAD", 503],
      ["GET", 503],
    ],
    ["HEAD", "GET", "refused POST Suppliers", "HEAD", POST],
    true,
  ],
  [
    "gives no token while a logon page stands in for it",
    [["HEAD", 200]],
    ["HEAD", "refused POST Suppliers", "HEAD", POST],
    true,
  ],
] as const)("a service that %s", async (_what, rigged, expected, staysOn) => {
  const { model, service } = connect({ useBatch: false });
  for (const [method, status] of rigged) await service.call("rig", method, { status });
  await create(model);
  expect([await service.requests(), model.bTokenHandling]).toEqual([expected, staysOn]);
});

test("a token that an application asks for is there when the call returns", () => {
  const { model } = connect();
  // Nothing is awaited between the call and the look at the header, so the token must be fetched
  // synchronously here.
  model.refreshSecurityToken();
  expect(model.oHeaders["x-csrf-token"]).toMatch(/^[\w-]{36}$/);
});

test("each part of a $batch ends in exactly one callback, and the events come in their order", async () => {
  const { model, service } = connect();
  await service.call("rig", "Products(2)", { status: 200 });
  await service.call("rig", "Products(3)", { status: 200, headers: { "Content-Type": "application/json" }, body: "{" });
  await service.call("rig", "Products(4)", null);
  const heard: string[] = [];
  // Cutting off the seven letters of "request" leaves "Sent" and "Completed" as the words in the
  // record.
  for (const id of ["requestSent", "requestCompleted"]) model.attachEvent(id, () => heard.push(id.slice(7)));
  const query = ["$filter=ID%20eq%200"];
  for (const path of ["/Products/$count", "/Products(99)", "/Products(2)", "/Products(3)", "/Products(4)"]) {
    model.read(path, {
      urlParameters: query,
      success: (data: string) => heard.push(data),
      error: () => heard.push("error"),
    });
  }
  // Both waits are set up before either event can come, so the second cannot be missed while the
  // first is awaited.
  const [sent, completed] = await Promise.all([next(model, "batchRequestSent"), next(model, "batchRequestCompleted")]);

  // To be read in pairs, one for each path: the count gives "0 Completed", the missing record
  // "error Completed". Only in the third pair, for the 200 without content, does the event come
  // before the error.
  const ends = "0 Completed error Completed Completed error error Completed error Completed";
  expect(heard.join(" ")).toBe(`${"Sent ".repeat(5)}${ends}`);
  // The 404 belongs to the second path, which shows that the event lists the requests in their
  // order. The length of 1 shows that the caller's array of parameters was not added to.
  expect([completed.ID, completed.requests[1].response.statusCode, query.length]).toEqual([sent.ID, 404, 1]);
});

test.each([
  [{}, "stored"],
  [{}, "refused"],
  [{}, "lost"],
  [{ useBatch: false }, "refused"],
  [{ useBatch: false }, "left out"],
  [{}, "given up"],
  [{ useBatch: false }, "given up"],
])("who has asked for a save hears of it once: %o, with a change that is %s", async (parameters, outcome) => {
  const { service, model, read } = connect(parameters);
  await read("/Products");
  model.setChangeGroups({ "*": { groupId: "changes", single: true } });
  model.read("/Suppliers", { groupId: "changes" });
  // "left out" skips the edits, so there is nothing to save, and the caller must still get an
  // answer.
  if (outcome !== "left out") for (const id of [1, 2]) model.setProperty(`/Products(${id})/Name`, "Mine");
  if (outcome === "refused") await service.call("refuse", "MERGE Products(2)", { status: 400, body: "Not this one" });
  if (outcome === "lost") await service.lose("MERGE");
  if (outcome === "given up") model.create("/Suppliers", {}, { groupId: "changes", changeSetId: "own" }).abort();
  // One spy serves as both callbacks, so a save that reports success and failure would count as
  // two calls.
  const heard = vi.fn();
  await model.submitChanges({ success: heard, error: heard }).completed;
  expect(heard).toHaveBeenCalledTimes(1);
});

test.each([
  [
    { status: 200, headers: { "Content-Type": "text/html" }, body: "Log on" },
    "Response did not contain a valid OData batch result",
  ],
  [{ status: 202 }, "Response did not contain a valid OData batch result"],
  [{ status: 500 }, "HTTP request failed"],
])("a $batch answered with %o fails for all", async (answer, message) => {
  const { read, service, submit } = connect();
  await service.call("rig", "$batch", answer);
  // The read waits in the group that the save sends, so both depend on the same answer and must
  // both get its error.
  expect(await Promise.all([read("/Suppliers", { groupId: "changes" }), submit()])).toMatchObject([
    { message },
    { message },
  ]);
});

/**
 * An empty `body` leaves just the closing boundary, which is a well-formed answer without any
 * parts.
 */
const batchOf = (body: string) => ({
  status: 202,
  headers: { "Content-Type": "multipart/mixed; boundary=b" },
  body: `${body}--b--`,
});

test.each<[string, object, boolean?]>([
  ["$batch", batchOf("")],
  ["$batch", batchOf("--b\r\nContent-Type: multipart/mixed; boundary=c\r\n\r\n--c--\r\n\r\n")],
  ["MERGE", { status: 200, headers: { "Content-Type": "text/html" }, body: "Log on" }],
  ["MERGE", { status: 200, headers: { "Content-Type": "application/json" }, body: '{"login":"required"}' }, false],
])("an edit that the answer to %s doesn't confirm is no success", async (request, answer, useBatch = true) => {
  const { model, read, service, submit } = connect({ useBatch });
  await read("/Products(1)");
  await service.call("rig", request, answer);
  model.setProperty("/Products(1)/Name", "Pump");
  const failure = { message: "Response did not contain a valid OData result" };
  // With $batch the failure is one entry among the answers of the parts; without it the failure is
  // the result itself.
  expect(await submit()).toMatchObject(useBatch ? { __batchResponses: [failure] } : failure);
  // The edit has to stay pending, or the user's input would be lost although nobody confirmed it.
  expect(model.hasPendingChanges()).toBe(true);
});

test("an abort works at every stage and for its caller alone", async () => {
  const { model, service, requests } = connect();
  // `handle` is set while `outcome` runs, so the abort can be returned at once. It is passed on
  // without its handle and must work when called that way.
  const start = (path: string, groupId?: string) => {
    let handle: Any;
    const ended = outcome((callbacks) => {
      handle = model.read(path, { groupId, ...callbacks });
    });
    return { ended, abort: handle.abort };
  };
  await service.hold("Suppliers");
  const early = start("/Products(1)");
  // Nothing has been awaited yet, so this abort comes before the request could leave. The next one
  // strikes a request that waits in a group.
  early.abort();
  expect(await early.ended).toMatchObject(ABORTED);
  const queued = start("/Products(2)", "changes");
  await model.oMetadata.loaded();
  queued.abort();
  model.submitChanges();
  expect(await queued.ended).toMatchObject(ABORTED);

  const [leaving, staying] = [start("/Suppliers(1)"), start("/Suppliers(1)")];
  await until(async () => expect(await service.requests()).toHaveLength(2));
  // The two equal reads share one request. Giving up one of them, even twice, must not end the
  // request for the other.
  leaving.abort();
  leaving.abort();
  await service.release();
  expect([await leaving.ended, await staying.ended]).toMatchObject([ABORTED, { Name: "S1" }]);
  // A single read in the log shows that the two aborted products were never sent and that the
  // equal reads were merged.
  expect(await requests()).toEqual([["GET Suppliers(1)"]]);

  // This answer never comes.
  await service.hold("Suppliers");
  const last = start("/Suppliers(2)");
  await next(model, "requestSent");
  last.abort();
  expect(await last.ended).toMatchObject(ABORTED);
});

test("all traffic goes through the global default client, one request at a time if asked", async () => {
  expect(Reflect.get(globalThis, "OData")).toBe(OData);
  const inner = OData.defaultHttpClient;
  const seen: string[] = [];
  const send = inner.request;
  // The wrapper notes each request and adds a session to each answer. "Products" carries the "s"
  // just because it waited for the answer to "Suppliers"; sent side by side, both would show "-".
  vi.spyOn(inner, "request").mockImplementation((request, success, error) => {
    const { own, "vek-contextid": session = "-", "vek-contextid-accept": accept } = request.headers;
    seen.push(`${request.requestUri.split("/").pop()} ${own} ${accept} ${session}`);
    return send(
      request,
      (response) => success({ ...response, headers: { ...response.headers, "Vek-ContextId": "s" } }),
      error,
    );
  });
  const { read } = connect({
    useBatch: false,
    sequentializeRequests: true,
    headers: { own: "x" },
    metadataUrlParams: "m=1",
  });
  await Promise.all([read("/Suppliers"), read("/Products")]);
  expect(seen).toEqual(["$metadata?m=1 x header -", "Suppliers x header -", "Products x header s"]);
});

test("requests wait through a failure of the metadata; a destroyed model tells nobody", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  // Just the first request fails, and that is the one for the metadata; later ones reach the real
  // client. The spy must be in place before `connect` makes the model.
  const spy = vi.spyOn(OData.defaultHttpClient, "request").mockImplementationOnce((_request, _success, error) => {
    error({ message: "offline" });
    return { abort() {} };
  });
  const { model, read, service } = connect();
  const waiting = read("/Suppliers(1)");
  await expect(model.getMetaModel().loaded()).rejects.toEqual({ message: "offline" });
  model.refreshMetadata();
  expect((await waiting).Name).toBe("S1");

  await service.hold("Products");
  const callback = vi.fn();
  model.read("/Products", { success: callback, error: callback });
  await next(model, "batchRequestSent");
  // The last result of the spy is the handle of the $batch under way, so this watches the very
  // abort that destroying the model has to call.
  const abort = vi.spyOn(spy.mock.results.at(-1)?.value, "abort");
  model.destroy();
  expect([abort.mock.calls.length, callback.mock.calls.length]).toEqual([1, 0]);
});

test("a callback that throws is reported, and the rest of the $batch is still delivered", async () => {
  const { model, read } = connect();
  // The stub keeps the reported error from reaching the browser, where it would count as an
  // uncaught one and fail the run.
  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  model.read("/Products(1)", { success: () => JSON.parse("") });
  expect([(await read("/Products(2)")).Name, reported.mock.calls.length]).toEqual(["P2", 1]);
});

test("a link that leads nowhere has no list read again, without $batch", async () => {
  const { service, create, requests } = connect({ useBatch: false });
  await service.call("rig", "GET Products(1)/Supplier", { status: 204 });
  await service.call("hold", "Supplier");
  const list = create(rowsAt("/Products"));
  create({ text: "{Name}" }).bindObject("/Products(1)/Supplier");
  await until(() => expect(textsOf(list).slice(0, 2)).toEqual(["P1", "P2"]));
  await service.release();
  // No event tells that nothing was read again, so the test gives a late request half a second to
  // show up.
  await new Promise((end) => setTimeout(end, 500));
  const all = await requests();
  expect(all.filter((one: unknown) => String(one).includes("$skip"))).toHaveLength(1);
});

test("a new entity is sent with the headers that the app had given then", async () => {
  const { model, submit, read } = connect();
  await read("/Products(1)");
  const headers: Record<string, string> = { "X-Mine": "1" };
  model.createEntry("/Products", { headers, properties: { Name: "A" } });
  // The same object is changed between the two entries, so the first keeps its "1" only if the
  // headers were copied when it was created.
  headers["X-Mine"] = "2";
  model.createEntry("/Products", { headers, properties: { Name: "B" } });
  // The headers of the parts stand in the body of the $batch, so they are looked for in what is
  // handed to `send`.
  const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
  await submit();
  expect(String(sent.mock.calls).match(/X-Mine: ?\d/g)).toEqual(["X-Mine:1", "X-Mine:2"]);
});
