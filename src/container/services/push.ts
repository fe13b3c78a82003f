// The local server plays the push provider: it holds a device's notifications until the device asks for them.
import { newId } from "../bytes";
import type { PushNotification } from "../calls";
import { Table } from "../database";
import { platformId } from "../device";
import { challenges } from "../http/challenges";
import { askLocalServer } from "../http/relay";
import { Registration } from "../logon/Registration";
import { exclusively, Vault } from "../logon/Vault";
import { run } from "../run";
import { KEEP_OPEN, Refusal, type Service } from "../Service";

const POLL_INTERVAL = 2000;
const TOKEN_PROPERTY = { android: "AndroidGcmRegistrationId", ios: "ApnsDeviceToken", windows: "WnsChannelURI" };

/** Where the token lay before each user had one. */
const oldTokens = new Table<string>("app");
/** The vault's section. Each user has a token of their own, so that none gets another's notifications. */
const TOKEN = "pushToken";
const badges = new Table<number>("app");
/** Each user's is their own. */
const badgeKey = () => (run.userId ? `badge:${run.userId}` : "badge");
let deliver: ((payload: PushNotification) => void) | undefined;

export const push: Service<"KorvPushPlugin"> = {
  actions: {
    initPlugin() {},
    initPush() {
      if (!deliver) setInterval(poll, POLL_INTERVAL);
      deliver = this.send;
      // The icon may still show that of the user before.
      void Promise.allSettled([readBadge().then(showBadge)]);
      return KEEP_OPEN;
    },
    async registerForNotificationTypes() {
      const outcome = register((await readToken()) ?? newId());
      // The page's plugin keeps its caller's callbacks for the native side to call.
      outcome.then(
        (message) => vek.Push?.RegisterSuccess?.(message),
        (refusal) => vek.Push?.RegisterFailed?.(String(refusal.message ?? refusal)),
      );
      return outcome;
    },
    updateWithDeviceToken: register,
    async unregisterForNotification() {
      await keepToken(null);
      await oldTokens.delete(TOKEN);
      await tellServer("");
      return "Unregistered";
    },
    async checkForNotification() {
      const payload = await next();
      return payload && JSON.stringify(payload);
    },
    getBadgeNumber: async () => ({ badgecount: await readBadge() }),
    setBadgeNumber: setBadge,
    resetBadge: () => setBadge(0),
  },
};

async function register(token: string): Promise<string> {
  await tellServer(token);
  await keepToken(token);
  return "Registered";
}

/** That of the user whose vault is open. */
function readToken(): Promise<string | null | undefined> {
  return exclusively(async () => {
    const vault = await Vault.current();
    if (!vault?.isOpen) return;
    return (await vault.read<string | null>(TOKEN)) ?? (vault.header.userId ? null : oldTokens.get(TOKEN));
  });
}

const keepToken = (token: string | null) => exclusively(async () => (await Vault.current())?.write(TOKEN, token));

async function tellServer(token: string): Promise<void> {
  const answer = await (await Registration.current())?.writeProperties({ [TOKEN_PROPERTY[platformId]]: token });
  if (!answer || !challenges.isTaken(answer)) throw new Refusal("The server did not take the device token");
}

async function poll(): Promise<void> {
  while (!document.hidden) {
    // A server that is away is asked again at the next turn.
    const [result] = await Promise.allSettled([next()]);
    if (result.status === "rejected" || !result.value) return;
    deliver?.(result.value);
  }
}

async function next(): Promise<PushNotification | null> {
  const token = await readToken();
  return token ? askLocalServer<PushNotification | null>("push", { token }) : null;
}

const readBadge = async () => (await badges.get(badgeKey())) ?? 0;

async function setBadge(count: number): Promise<string> {
  await badges.put(badgeKey(), count);
  await Promise.allSettled([showBadge(count)]);
  return `The badge shows ${count}`;
}

/** Only an installed app has an icon to put it on. */
const showBadge = async (count: number) => navigator.setAppBadge?.(count);
