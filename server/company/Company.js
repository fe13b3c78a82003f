import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { componentBundle } from "../componentBundle.js";
import { sendFile } from "../files.js";
import { insertAtTop, messagePage } from "../pages.js";
import { Accounts, SAMPLE } from "./Accounts.js";
import { OAuthServer } from "./OAuthServer.js";
import { Platform } from "./Platform.js";
import { PushService } from "./PushService.js";
import { Work } from "./Work.js";

const LAUNCHPAD = fileURLToPath(new URL("../launchpad", import.meta.url));
const DISCOVERY =
  /^\/config-api\.svc\/ApplicationConfigurations\/getApplicationConfiguration\(AppConfigID='(.*)',EmailAddress='(.*)'\)$/;
const SAML_FINISH = "finishEndpointParam";
/** Without the bridge, what the vault should lock would lie open, and apps would miss its services. */
const TRY_AGAIN = "document.documentElement.hidden = true; setTimeout(() => location.reload(), 1000)";

const SERVER = /^(\/(?:usage|saml|oauth)(?=\/))?(.*)$/s;
const LAUNCHPAD_PATH = "/launchpad/";
const BUNDLE = /^\/((?:[\w-]+\/)+)Component-preload\.js$/;
const WORK = /^\/work\/(account|guest)\/(.*)$/;

export const isLaunchpad = (path) => path.match(SERVER)[2].startsWith(LAUNCHPAD_PATH);

/** The stand-in of the company's servers. The first segment of a path chooses the server, and with it how to sign on. */
export class Company {
  accounts = new Accounts();
  oauth = new OAuthServer(this.accounts);
  push = new PushService();
  platform = new Platform(this.push);
  work = new Work();

  /** False when the address is none of the company's. */
  async answer(/** @type {Exchange} */ exchange) {
    const [, resourcePath = "", path] = exchange.path.match(SERVER);
    if (path.startsWith(LAUNCHPAD_PATH))
      return this.#launchpad(exchange, resourcePath, path.slice(LAUNCHPAD_PATH.length - 1));
    const open = this.#findOpen(exchange, path);
    const guarded = this.platform.find(exchange, path, resourcePath);
    // Behind OAuth2 each request brings its token; the session is for the launchpad's pages, which cannot send one.
    const acceptsSession = resourcePath !== "/oauth";
    if (open) await open();
    else if (guarded && this.#admit(exchange, resourcePath, { acceptsSession })) await guarded();
    return Boolean(open ?? guarded);
  }

  /** What needs no sign-on. */
  #findOpen(/** @type {Exchange} */ exchange, path) {
    if (DISCOVERY.test(path)) return () => discover(exchange, path.match(DISCOVERY));
    return {
      "/mobileservices/management/versions": () => exchange.json(200, { services: { onboarding: "v4" } }),
      "/SAMLAuthLauncher": () => this.#launchSaml(exchange),
      "/oauth2/authorize": () => this.oauth.authorize(exchange),
      "/oauth2/token": () => this.oauth.token(exchange),
      "/oauth2/callback": () => exchange.html(200, messagePage("Signed in", "You can return to the app.")),
    }[path];
  }

  /** Answers with the server's challenge unless the request is the user's. */
  #admit(/** @type {Exchange} */ exchange, resourcePath, { acceptsSession }) {
    const { accounts } = this;
    if (resourcePath === "/saml") {
      if (accounts.hasSession(exchange, "saml")) return true;
      const page = messagePage("Sign in", "Your identity provider has to confirm who you are.");
      exchange.html(200, page, { "com.vek.cloud.security.login": "login-request" });
      return false;
    }
    const way = resourcePath === "/oauth" ? "oauth" : "basic";
    const hasProof = way === "oauth" ? this.oauth.hasToken(exchange) : accounts.hasPassword(exchange);
    // Wrong credentials are refused even within a session.
    if (exchange.headers.authorization ? hasProof : acceptsSession && accounts.hasSession(exchange, way)) {
      accounts.startSession(exchange, way);
      return true;
    }
    const challenge = { "WWW-Authenticate": `${way === "oauth" ? "Bearer" : "Basic"} realm="Sample"` };
    exchange.json(401, { error: { code: "401", message: "Not signed on" } }, challenge);
    return false;
  }

  async #launchSaml(/** @type {Exchange} */ exchange) {
    if (!(await this.#signOnWithSaml(exchange))) return;
    if (exchange.query.has(SAML_FINISH)) exchange.html(200, messagePage("Signed in", "You can return to the app."));
    else exchange.redirect(`?${SAML_FINISH}=done`);
  }

  async #signOnWithSaml(/** @type {Exchange} */ exchange) {
    if (this.accounts.hasSession(exchange, "saml")) return true;
    if (!(await this.accounts.signOn(exchange, "Your company's identity provider."))) return false;
    this.accounts.startSession(exchange, "saml");
    return true;
  }

  /** Open to all at the root, as the demo and an app without platform server need it; guarded behind a sign-on server. */
  async #launchpad(/** @type {Exchange} */ exchange, resourcePath, name) {
    if (resourcePath === "/saml" && !(await this.#signOnWithSaml(exchange))) return true;
    if (resourcePath === "/oauth" && !this.#admit(exchange, resourcePath, { acceptsSession: true })) return true;
    if (WORK.test(name)) {
      await this.#work(exchange, name.match(WORK));
      return true;
    }
    if (exchange.method === "POST") {
      exchange.redirect(exchange.url.href);
      return true;
    }
    const [, app] = name.match(BUNDLE) ?? [];
    if (app && existsSync(`${LAUNCHPAD}/${app}manifest.json`)) {
      const component = `launchpad.${app.slice(0, -1).replaceAll("/", ".")}`;
      const { code } = componentBundle(`${LAUNCHPAD}/${app}`, component);
      exchange.send(200, code, { "content-type": "text/javascript; charset=utf-8" });
      return true;
    }
    // A native container puts its bridge into the pages of its main web view; here the server does.
    const addBridge = (page) =>
      exchange.isFramed || page.includes("/container.js")
        ? page
        : insertAtTop(page, `<script src="/container.js" onerror="${TRY_AGAIN}"></script>`);
    return sendFile(exchange, LAUNCHPAD, name, addBridge);
  }

  /** What a user does after the session's end must not end up with the browser's guest, so the page says whom it means. */
  async #work(/** @type {Exchange} */ exchange, [, owner, path]) {
    const user = this.accounts.userOf(exchange);
    if (owner === "guest") await this.work.answer(exchange, `guest ${this.accounts.guestOf(exchange)}`, path);
    else if (user) await this.work.answer(exchange, user, path);
    else exchange.json(401, { error: { code: "401", message: "Not signed on" } });
  }
}

function discover(/** @type {Exchange} */ exchange, [, configurationId, email]) {
  if (email.toLowerCase() !== SAMPLE.email) return exchange.json(404, { error: { message: "Unknown address" } });
  const { hostname, port } = exchange.url;
  exchange.json(200, {
    appID: configurationId.replace(/:[^:]*$/, ""),
    nuvraURL: `${exchange.origin}/launchpad/index.html`,
    nuvraURLIsKorv: false,
    host: hostname,
    port: port || "80",
    protocol: "http",
  });
}
