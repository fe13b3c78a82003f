// One user with two windows of the client side by side.
import { expect, onTestFinished, test, vi } from "vitest";
import { server } from "../page";
import { KORV_LINK, LAUNCHPAD, newUser, oauthConfig } from "./user";

vi.setConfig({ testTimeout: 240_000 });

const { oauth } = server.company;

test("an expired token is renewed in each window, and nobody has to sign on again", async () => {
  const auth = [{ type: "oauth2", config: oauthConfig(`${server.url}/oauth2/authorize`) }];
  const config = { nuvraURL: LAUNCHPAD, nuvraURLIsKorv: true, resourcePath: "/oauth", auth };
  const user = await newUser({ config });
  await user.press("sign-in");
  await user.finishSetUp();
  const other = await newUser({ config, beside: user.page });
  await other.unlock();
  await other.arrives();

  // A window that shows its refresh token a second time is sent here.
  const signOn = vi.spyOn(oauth, "authorize");
  onTestFinished(() => signOn.mockRestore());
  const refresh = ({ page }: typeof user) =>
    page.evaluate(
      () =>
        new Promise<boolean>((done) =>
          vek.Logon.refreshSession(
            () => done(true),
            () => done(false),
          ),
        ),
    );
  for (const windows of [[user, other], [other, user], [user]]) {
    oauth.accessTokens.clear();
    expect(await Promise.all(windows.map(refresh))).toEqual(windows.map(() => true));
  }
  expect(signOn).not.toHaveBeenCalled();
});

test("of two windows at the first start, the one that still asks goes on with what the other has been told", async () => {
  const user = await newUser();
  const other = await newUser({ beside: user.page });
  const late = await newUser({ beside: user.page });
  await late.reachPasscode();
  await user.signInWith(KORV_LINK);
  await user.register();
  await user.finishSetUp();
  for (const window of [other, late]) {
    await window.sees("Welcome back");
    await window.unlock();
    await window.arrives();
  }
});
