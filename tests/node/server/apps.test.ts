import { expect, onTestFinished, test } from "vitest";
import { Exchange, listen } from "../../../server/Exchange.js";
import { startServer } from "../../../server/server.js";
import { AppInWork } from "../../../tools/AppInWork.js";
import { Workplace } from "../../e2e/Workplace.js";

test("an app that is being worked on has each changed file at the next reload, and says where one is faulty", async () => {
  const workplace = new Workplace();
  onTestFinished(() => workplace.remove());
  workplace.write({ "index.html": "First", "model/Price.ts": "export default 1 as number;" });
  const apps = [new AppInWork(workplace.pathOf("orders"))];
  const server = await startServer({ port: 0, webRoot: "src", apps });
  onTestFinished(() => server.close());
  const read = async (name: string) => (await fetch(`${server.url}/orders/${name}`)).text();
  expect(await Promise.all(["", "model/Price.js"].map(read))).toEqual(["First", expect.stringContaining("return")]);

  workplace.write({ "index.html": "Second", "model/Price.ts": "export default 1 +;" });
  expect(await read("")).toMatch(/Price\.ts:1: /);
  workplace.delete("model/Price.ts");
  expect(await read("")).toBe("Second");
  expect(await read("model/Price.js")).not.toContain("return");
});

test("what is asked of the author's own service reaches it as it is, and so does the answer", async () => {
  const service = await listen(0, async (request: never, response: never) => {
    const exchange = new Exchange(request, response);
    const { method, url, headers } = exchange;
    const asked = [method, url.href, headers["content-type"], await exchange.body()];
    exchange.send(201, asked.join(), { "x-csrf-token": "t", "content-type": "text/plain" });
  });
  const ownServices = [new URL(`${service.url}/museum/`)];
  const server = await startServer({ port: 0, webRoot: "src", ownServices });
  onTestFinished(() => server.close());
  const path = "/museum/Loans(1)?$top=%2F";
  const ask = () => fetch(server.url + path, { method: "POST", headers: { "content-type": "a/b" }, body: "Ä" });

  const answer = await ask();
  expect([answer.status, answer.headers.get("x-csrf-token"), await answer.text()]).toEqual([
    ...[201, "t", `POST,${service.url}${path},a/b,Ä`],
  ]);
  service.close();
  expect((await ask()).status).toBe(502);
});
