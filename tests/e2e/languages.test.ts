/*
 * Opens a page under each locale, sorts its responses into fetched and failed, and reads one label
 * from the client and one from a framework dialog. A row's third field is the suffix of the one
 * framework bundle that may be fetched. A fourth field is given where the client's label differs
 * from the framework's.
 */
import { expect, test } from "vitest";
import { newPage } from "./page";

test.each([
  ["de", "Abbrechen", "_de"],
  ["de-DE", "Abbrechen", "_de"],
  ["no", "Avbryt", "_nb"],
  ["nn-NO", "Avbryt", "_nb"],
  ["zh-Hans", "取消", "_zh_CN"],
  ["zh", "取消", "_zh_CN"],
  ["zh-SG", "取消", "_zh_CN"],
  ["en-AU", "Cancel", ""],
  ["id-ID", "Cancel", ""],
  // The framework's controls speak more languages than the client.
  ["sv-SE", "Avbryt", "_sv", "Cancel"],
  ["he-IL", "ביטול", "_iw", "Cancel"],
  ["sr-Latn-RS", "Otkaži", "_sh", "Cancel"],
  ["zh-Hant", "取消", "_zh_TW"],
  ["zh-HK", "取消", "_zh_TW"],
])("with the locale %s controls say %s, and no request fails", async (locale, cancel, file, ofClient = cancel) => {
  const page = await newPage({ locale });
  const failed: string[] = [];
  const fetched: string[] = [];
  // Listening starts before the first navigation, so nothing is missed. ok() covers 200 to 299, so
  // even a redirect counts as failed.
  page.on("response", (response) => (response.ok() ? fetched : failed).push(new URL(response.url()).pathname));
  await page.goto("/korv/logon/ui/iab.html");
  await page.waitForURL(/#/);
  await page.evaluate(`showScreen({ viewID: "enterRegistrationInfo" }, {})`);
  await page.getByRole("button", { name: ofClient }).waitFor();
  await page.evaluate(`vek.m.MessageBox.confirm("?")`);
  await page.locator(".vekMDialog").getByRole("button", { name: cancel }).waitFor();

  expect(failed).toEqual([]);
  expect(fetched.filter((path) => /^\/resources\/vek\/m\/.*\.properties$/.test(path))).toEqual([
    `/resources/vek/m/messagebundle${file}.properties`,
  ]);
});
