import { isWebAddress } from "../addresses";
import { toBase64, utf8 } from "../bytes";
import { device } from "../device";
import { challenges } from "../http/challenges";
import { type Answer, isSuccess, NetworkFailure, type Request, relay } from "../http/relay";
import { coreError } from "./errors";
import { exclusively, Vault } from "./Vault";

export interface RegistrationContext {
  serverHost?: string;
  serverPort?: string | number;
  https?: boolean | string;
  resourcePath?: string;
  farmId?: string;
  user?: string;
  password?: string;
  securityConfig?: string;
  serviceVersionForRegistration?: string;
  registrationServiceVersion?: string;
}

export interface RegistrationData {
  appId: string;
  connectionId: string;
  context: RegistrationContext;
}

const NETWORK_CODES = {
  unknownHost: -2,
  refused: -3,
  timeout: -3,
  certificate: -4,
  certificateName: -4,
  offline: -5,
  other: -6,
};
const WRONG_SERVER = 80003;
const FAILED = 3;
/** Seconds that the app waits for a request that it can do without. */
const SHORT_WAIT = 10;

export const basicAuthorization = (user: string, password?: string | null): string =>
  `Basic ${toBase64(utf8(`${user}:${password ?? ""}`))}`;

/** The device's connection on the company's server, and the requests that the native side makes in its name. */
export class Registration {
  constructor(readonly data: RegistrationData) {}

  static async of(vault: Vault | undefined): Promise<Registration | undefined> {
    const data = vault?.isOpen ? await vault.read<RegistrationData>("registration") : undefined;
    return data && new Registration(data);
  }

  /** That of the active user, while the vault is open. */
  static current(): Promise<Registration | undefined> {
    return exclusively(async () => Registration.of(await Vault.current()));
  }

  /** Registers with the server; gives the passcode policy that it demands, if any. */
  static async create(appId: string, context: RegistrationContext, signal: AbortSignal) {
    const registration = new Registration({ appId, connectionId: "", context });
    if (!context.serverHost || !isWebAddress(registration.baseUrl)) throw coreError(12, "Invalid server host");
    const body = JSON.stringify({ DeviceType: device.platform, SecurityConfig: context.securityConfig });
    const answer = await registration
      .send({ method: "POST", url: registration.connectionsUrl, body, signal })
      .catch(toCoreError);
    const connection = await readConnection(answer);
    registration.data.connectionId = connection.ApplicationConnectionId;
    return { registration, policy: connection.PasscodePolicy };
  }

  get baseUrl(): string {
    const { https, serverHost, serverPort, resourcePath, farmId } = this.data.context;
    const scheme = https && https !== "false" ? "https" : "http";
    const port = Number(serverPort) ? `:${serverPort}` : "";
    const segments = `${resourcePath ?? ""}/${farmId && farmId !== "0" ? farmId : ""}`.split("/").filter(Boolean);
    return [`${scheme}://${serverHost}${port}`, ...segments].join("/");
  }

  get endpointUrl(): string {
    return `${this.baseUrl}/${this.data.appId}`;
  }

  /** Absent when the user signs on in a window instead. */
  get authorization(): string | undefined {
    const { user, password } = this.data.context;
    return user ? basicAuthorization(user, password) : undefined;
  }

  send(request: Request): Promise<Answer> {
    return challenges.send(this.sign(request));
  }

  async fetchPolicy(): Promise<object | undefined> {
    const answer = await this.send({ method: "GET", url: this.connectionUrl }).catch(toCoreError);
    return (await readConnection(answer)).PasscodePolicy;
  }

  /** Fails unless the server accepts the password. Within a session it might not look at it. */
  async checkPassword(password: string): Promise<void> {
    const changed = new Registration({ ...this.data, context: { ...this.data.context, password } });
    const request = { method: "GET", url: this.connectionUrl, withoutSession: true };
    await readConnection(await relay(changed.sign(request)).catch(toCoreError));
  }

  writeProperties(properties: object): Promise<Answer> {
    const headers = { "X-HTTP-METHOD": "MERGE" };
    return this.send({ method: "POST", url: this.connectionUrl, headers, body: JSON.stringify(properties) });
  }

  /** Lets the server set its session cookies, which do not last as the registration does. */
  renewSession(): Promise<void> {
    return this.tryQuietly("GET");
  }

  /** The device forgets a registration even when the server cannot be told. */
  withdraw(): Promise<void> {
    return this.tryQuietly("DELETE");
  }

  private async tryQuietly(method: string): Promise<void> {
    const request = this.sign({ method, url: this.connectionUrl, timeout: SHORT_WAIT });
    await Promise.allSettled([relay(challenges.withToken(request))]);
  }

  private sign(request: Request): Request {
    const headers: Record<string, string> = { Accept: "application/json", "Content-Type": "application/json" };
    if (this.data.connectionId) headers["X-KORV-APPCID"] = this.data.connectionId;
    if (this.authorization) headers.Authorization = this.authorization;
    return { ...request, headers: { ...headers, ...request.headers } };
  }

  private get connectionsUrl(): string {
    const { appId, context } = this.data;
    const version = context.serviceVersionForRegistration || context.registrationServiceVersion || "latest";
    return `${this.baseUrl}/odata/applications/${version.toLowerCase()}/${encodeURIComponent(appId)}/Connections`;
  }

  private get connectionUrl(): string {
    return `${this.connectionsUrl}('${encodeURIComponent(this.data.connectionId)}')`;
  }
}

function toCoreError(error: unknown): never {
  throw error instanceof NetworkFailure ? coreError(NETWORK_CODES[error.kind], error.message) : error;
}

async function readConnection(answer: Answer): Promise<{ ApplicationConnectionId: string; PasscodePolicy?: object }> {
  const { status } = answer;
  if (challenges.isChallenge(answer)) throw coreError(FAILED, "The sign-on was not completed");
  if (!isSuccess(answer))
    throw coreError([401, 403, 404].includes(status) ? status : FAILED, `The server answered ${status}`);
  const [parsed] = await Promise.allSettled([answer.content.json()]);
  const connection = parsed.status === "fulfilled" ? parsed.value?.d : undefined;
  if (!connection?.ApplicationConnectionId) throw coreError(WRONG_SERVER, "The server is no registration service");
  return connection;
}
