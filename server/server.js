// The local server: the app's package, the aids that the container's stand-ins need, and a stand-in of the company's
// servers, all under one origin on this machine.
import { Company } from "./company/Company.js";
import { Exchange, listen } from "./Exchange.js";
import { sendFile } from "./files.js";
import { LocalAids } from "./local/LocalAids.js";
import { messagePage } from "./pages.js";

/** Port 0 means any free port. */
export async function startServer({ port, webRoot }) {
  const company = new Company();
  const aids = new LocalAids(company.push);
  const server = await listen(port, async (request, response) => {
    const exchange = new Exchange(request, response);
    if (exchange.path.startsWith("/local/")) return aids.answer(exchange);
    if (exchange.path === "/container.js") aids.identify(exchange);
    if ((await sendFile(exchange, webRoot, exchange.path)) || (await company.answer(exchange))) return;
    exchange.html(404, messagePage("Not found", "There is nothing at this address."));
  });
  return {
    url: server.url,
    /** What clients have written, for tests and for the curious. */
    company,
    close() {
      aids.close();
      server.close();
    },
  };
}
