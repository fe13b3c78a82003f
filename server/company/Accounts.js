import { randomUUID } from "node:crypto";
import { cardPage, escapeMarkup } from "../pages.js";

/** The one account: sample data of this stand-in, which protects nothing. */
export const SAMPLE = { user: "demo", password: "Demo-4711!", email: "demo.user@example.org" };

const WAYS = ["basic", "saml", "oauth"];

/** Who is signed on. Each way of signing on has a session cookie of its own, so that none opens the others' doors. */
export class Accounts {
  #sessions = new Map();

  hasSession(/** @type {Exchange} */ exchange, way) {
    return this.#sessions.get(exchange.cookies.get(`session-${way}`)) === way;
  }

  /** The user of the browser's session; nothing if there is none. */
  userOf(/** @type {Exchange} */ exchange) {
    return WAYS.some((way) => this.hasSession(exchange, way)) ? SAMPLE.user : undefined;
  }

  startSession(/** @type {Exchange} */ exchange, way) {
    if (this.hasSession(exchange, way)) return;
    const id = randomUUID();
    this.#sessions.set(id, way);
    exchange.setCookie(`session-${way}`, id);
  }

  /** Where nobody has signed on, each browser has a name of its own, which outlasts its windows. */
  guestOf(/** @type {Exchange} */ exchange) {
    const known = exchange.cookies.get("guest");
    if (known) return known;
    const id = randomUUID();
    exchange.setCookie("guest", id, "SameSite=Lax; Max-Age=31536000");
    return id;
  }

  hasPassword({ headers }) {
    const encoded = headers.authorization?.match(/^Basic (.+)/i)?.[1] ?? "";
    return Buffer.from(encoded, "base64").toString() === `${SAMPLE.user}:${SAMPLE.password}`;
  }

  /** True when the request is the sign-on form with the right password; otherwise the form is the answer. */
  async signOn(/** @type {Exchange} */ exchange, purpose) {
    const form = exchange.method === "POST" ? await exchange.readForm() : undefined;
    if (form?.get("user") === SAMPLE.user && form.get("password") === SAMPLE.password) return true;
    const fields = `<form name="signOn" method="post">
      <p>${escapeMarkup(purpose)} The sample account is filled in.</p>
      ${form ? '<p role="alert">The user or the password is wrong.</p>' : ""}
      <label>User<input id="user" name="user" autocomplete="username" value="${SAMPLE.user}"></label>
      <label>Password<input id="password" name="password" type="password" value="${SAMPLE.password}"></label>
      <footer><button id="sign-in" class="vekNativeButton">Sign in</button></footer>
    </form>`;
    exchange.html(200, cardPage("Sign in", fields));
    return false;
  }
}
