// The local server: the app's package, the aids that the container's stand-ins need, and a stand-in of the company's
// servers, all under one origin on this machine.
import { Company, isLaunchpad } from "./company/Company.js";
import { Exchange, listen } from "./Exchange.js";
import { sendFile } from "./files.js";
import { LocalAids } from "./local/LocalAids.js";
import { SampleServices } from "./odata/SampleServices.js";
import { messagePage } from "./pages.js";
import { passOn } from "./passOn.js";

/**
 * @typedef {{ path: string, update(): Promise<string> }} App
 * @param {{ port: number, webRoot: string, maps?: string, apps?: App[], ownServices?: URL[] }} settings Port 0 means any free
 * port. What is asked for below the path of one's own service goes there.
 */
export async function startServer({ port, webRoot, maps = webRoot, apps = [], ownServices = [] }) {
  const company = new Company();
  const services = new SampleServices();
  const aids = new LocalAids(company.push);
  const server = await listen(port, async (request, response) => {
    const exchange = new Exchange(request, response);
    if (exchange.path.startsWith("/local/")) return aids.answer(exchange);
    // The app's data belongs to one origin: the one that the start command prints.
    if (exchange.path === "/" && isNavigation(exchange) && exchange.url.hostname === "localhost") {
      return exchange.redirect(exchange.url.href.replace("localhost", "127.0.0.1"));
    }
    if (/^\/container(-first)?\.js$/.test(exchange.path)) aids.identify(exchange);
    const app = apps.find(({ path }) => exchange.path.startsWith(path));
    if (app && (await sendFile(exchange, await app.update(), exchange.path))) return;
    if (exchange.path.endsWith(".map") && (await sendFile(exchange, maps, exchange.path))) return;
    if (await sendFile(exchange, webRoot, exchange.path)) return;
    // Among what the company's services send are documents that anyone may have written; and no page of another site
    // may lead a frame of the app to one that is the app's own.
    const isLed = exchange.isFramed && exchange.headers["sec-fetch-site"] === "cross-site";
    if (isLed || !isLaunchpad(exchange.path)) exchange.isolate();
    const own = ownServices.find(({ pathname }) => exchange.url.pathname.startsWith(pathname));
    if (own) return passOn(exchange, own);
    if (!((await company.answer(exchange)) || (await services.answer(exchange)))) sendNotFound(exchange);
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

const isNavigation = ({ headers }) => headers["sec-fetch-dest"] === "document";

/** An app that was given a wrong address needs its error page, whose toolbar leads to the reset. */
function sendNotFound(/** @type {Exchange} */ exchange) {
  if (isNavigation(exchange) && exchange.headers["sec-fetch-site"] === "same-origin") {
    const failingUrl = encodeURIComponent(exchange.url.href);
    exchange.redirect(`/CannotReachHost.html?errorType=Err_Type_FileNotFound&failingUrl=${failingUrl}`);
  } else exchange.html(404, messagePage("Not found", "There is nothing at this address."));
}
