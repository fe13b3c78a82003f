// Switches the request proxy's sign-on flows on and off, and keeps the OAuth2 token in the data vault.

import type { LogonError, RegistrationContext } from "../../../../../../container/logon/records";
import type { OAuth2Token, TokenChange } from "../../../../../common/signOn";
import utils from "../LogonUtils";
import { getOAuthConfig, getSAMLConfig, type OAuthSettings } from "./authEntries";
import type { LogonFailure, OnFailure } from "./types";

type Done = () => void;

let isConfigured = false;
/** The latest token's way into the vault. */
let saving: Promise<void> = Promise.resolve();

const keeper = {
  read: () =>
    new Promise<OAuth2Token | undefined>((done) =>
      vek.logon.Core.getState(
        ({ secureStoreOpen }) => (secureStoreOpen ? getOAuth2Token(done) : done(undefined)),
        () => getOAuth2Token(done),
      ),
    ),
  whenKept: () => saving,
};

/** OAuth2 or SAML2 is switched on in the request proxy. */
export const isAuthenticationConfigured = (): boolean => isConfigured;

/**
 * OAuth2 wins over SAML2. A new registration has no vault yet: it starts without a token, and calls `keepToken` when
 * it has one.
 */
export function configureAuthentication(
  context: RegistrationContext,
  { isNewRegistration }: { isNewRegistration: boolean },
  success: Done,
  error: OnFailure,
): void {
  removeAuthentication(() => {
    const { OTP, OAuth2, SAML2 } = vek.AuthProxy;
    const fail = (failure: unknown) => error(failure as LogonFailure);
    const succeed = () => {
      isConfigured = true;
      success();
    };
    OTP.enable();
    const oauth = getOAuthConfig(context)?.config;
    const saml = !oauth && getSAMLConfig(context)?.config;
    if (oauth && isNewRegistration) OAuth2.enable(toOAuth2Config(context, oauth), succeed, fail);
    else if (oauth) {
      const watch = () => {
        watchToken();
        succeed();
      };
      getOAuth2Token((token) => OAuth2.enable(toOAuth2Config(context, oauth), watch, fail, token));
    } else if (saml) {
      const config = {
        authorizationEndpointURL: saml["saml2.web.post.finish.endpoint.uri"],
        finishEndpointURLParam: saml["saml2.web.post.finish.endpoint.redirectparam"],
        challengeHeaderName: saml["saml2.web.post.authchallengeheader.name"],
      };
      const share = () =>
        vek.logon.Core.getState(({ multiUser }) => {
          SAML2._share(multiUser?.currentUser ?? "");
          succeed();
        }, fail);
      SAML2.enable(config, isNewRegistration ? succeed : share, fail);
    } else success();
  });
}

/** One-time passwords stay switched on. */
export function removeAuthentication(done: Done): void {
  if (!isConfigured) {
    done();
    return;
  }
  const { OAuth2, SAML2 } = vek.AuthProxy;
  const finish = () => {
    isConfigured = false;
    done();
  };
  const disableSAML2 = () => SAML2.disable(finish, finish);
  OAuth2.removeEventListener("tokenchange", tokenChangeListener);
  OAuth2._share();
  OAuth2.disable(disableSAML2, disableSAML2);
}

/** Saves the proxy's present token, and from then on each new one. */
export function keepToken(done: Done): void {
  const { OAuth2 } = vek.AuthProxy;
  OAuth2.getToken((token) =>
    saveOAuth2Token(token, () => {
      watchToken();
      done();
    }),
  );
}

function toOAuth2Config(context: RegistrationContext, settings: OAuthSettings) {
  return {
    protectedEndpointURL: utils.getBaseServerURL(context),
    authorizationEndpointURL: settings["oauth2.authorizationEndpoint"],
    clientID: settings["oauth2.clientID"],
    tokenEndpointURL: settings["oauth2.tokenEndpoint"],
    redirectURL: settings["oauth2.redirectURL"],
    useExternalBrowser: settings["oauth2.useExternalBrowser"],
    requestingScopes: settings["oauth2.requestingScopes"],
  };
}

/** Once there is a vault. */
function watchToken(): void {
  const { OAuth2 } = vek.AuthProxy;
  OAuth2.addEventListener("tokenchange", tokenChangeListener);
  OAuth2._share(keeper);
}

function tokenChangeListener({ token }: TokenChange): void {
  saving = new Promise<void>((done) => saveOAuth2Token(token, done)).then(() =>
    utils.debug("Updated OAuth2 token saved"),
  );
}

function getOAuth2Token(done: (token: OAuth2Token) => void): void {
  read("accessToken", (access_token) =>
    read("refreshToken", (refresh_token) =>
      done({ ...(access_token && { access_token }), ...(refresh_token && { refresh_token }) }),
    ),
  );
}

/** A token without a refresh token leaves the earlier one in the vault. */
function saveOAuth2Token(token: OAuth2Token | null | undefined, done: Done): void {
  // Both at once: the page may go before the first is there, and a server takes a refresh token only once.
  const writes = [write("accessToken", token?.access_token), write("refreshToken", token?.refresh_token)];
  void Promise.all(writes).then(() => done());
}

function read(key: string, done: (value: string | null) => void): void {
  const fail = (error: LogonError) => {
    utils.debug(`Failed to get${key}. ${JSON.stringify(error)}`);
    done(null);
  };
  vek.logon.Core.getSecureStoreObject<string>(done, fail, key);
}

function write(key: string, value: string | undefined): Promise<void> {
  return new Promise((done) => {
    const fail = (error: LogonError) => {
      utils.debug(`Failed to save ${key}. ${JSON.stringify(error)}`);
      done();
    };
    if (value) vek.logon.Core.setSecureStoreObject(() => done(), fail, key, value);
    else done();
  });
}
