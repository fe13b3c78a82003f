import { randomUUID } from "node:crypto";
import { HttpError } from "../Exchange.js";

const TOKEN_SECONDS = 3600;

/** The authorization-code grant with refresh tokens, for any client id. */
export class OAuthServer {
  #accounts;
  #codes = new Map();
  #refreshTokens = new Map();
  /** When each access token expires. */
  accessTokens = new Map();

  constructor(/** @type {Accounts} */ accounts) {
    this.#accounts = accounts;
  }

  hasToken({ headers }) {
    return this.accessTokens.get(headers.authorization?.match(/^Bearer (.+)/)?.[1]) > Date.now();
  }

  async authorize(/** @type {Exchange} */ exchange) {
    const { query } = exchange;
    const clientId = query.get("client_id");
    if (!clientId || query.get("response_type") !== "code") throw new HttpError(400, "invalid_request");
    if (!(await this.#accounts.signOn(exchange, `The app “${clientId}” asks to act in your name.`))) return;
    const code = randomUUID();
    this.#codes.set(code, clientId);
    const target = new URL(query.get("redirect_uri") ?? `${exchange.origin}/oauth2/callback`);
    target.searchParams.set("code", code);
    if (query.has("state")) target.searchParams.set("state", query.get("state"));
    exchange.redirect(target.href);
  }

  async token(/** @type {Exchange} */ exchange) {
    const form = await exchange.readForm();
    const isRefresh = form.get("grant_type") === "refresh_token";
    const [grants, grant] = isRefresh
      ? [this.#refreshTokens, form.get("refresh_token")]
      : [this.#codes, form.get("code")];
    const clientId = grants.get(grant);
    if (!clientId || (form.get("client_id") ?? clientId) !== clientId)
      return exchange.json(400, { error: "invalid_grant" });
    grants.delete(grant);
    const token = {
      access_token: randomUUID(),
      refresh_token: randomUUID(),
      token_type: "Bearer",
      expires_in: TOKEN_SECONDS,
    };
    this.accessTokens.set(token.access_token, Date.now() + TOKEN_SECONDS * 1000);
    this.#refreshTokens.set(token.refresh_token, clientId);
    exchange.json(200, token);
  }
}
