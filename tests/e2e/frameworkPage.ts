import { newPage } from "./page";

interface Setup {
  /** Served under /app/, which is the resource root of the namespace "app". */
  files?: Record<string, string>;
  /** Markup before the bootstrap tag. */
  head?: string;
  /** Of the bootstrap tag. */
  attributes?: string;
  query?: string;
  hasTouch?: boolean;
  /** With a touch screen, the kind for which styles ask. */
  isMobile?: boolean;
}

/** A page with nothing but the framework, and the paths that it has asked for. */
export async function frameworkPage({
  files = {},
  head = "",
  attributes = "",
  query = "",
  hasTouch,
  isMobile,
}: Setup = {}) {
  const page = await newPage({ hasTouch, isMobile });
  const requests: string[] = [];
  page.on("request", (request) => requests.push(new URL(request.url()).pathname));
  const roots = `data-vek-ui-resourceroots='{"app":"/app"}'`;
  const html = `<!doctype html>${head}<script id="vek-ui-bootstrap" src="/resources/vek-ui-core.js" ${roots} ${attributes}></script>`;
  await page.route(/^https?:\/\/[^/]+\/app\//, (route) => {
    const name = new URL(route.request().url()).pathname.slice("/app/".length);
    const body = name === "index.html" ? html + (files[name] ?? "") : files[name];
    const contentType = { html: "text/html", css: "text/css" }[name.split(".").at(-1) as string];
    return route.fulfill(body === undefined ? { status: 404 } : { body, contentType });
  });
  await page.goto(`/app/index.html${query}`);
  return { page, requests };
}
