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
  ["sv-SE", "Cancel", ""],
])("with the locale %s the logon page and its controls say %s, and no request fails", async (locale, cancel, file) => {
  const page = await newPage({ locale });
  const failed: string[] = [];
  const fetched: string[] = [];
  page.on("response", (response) => (response.ok() ? fetched : failed).push(new URL(response.url()).pathname));
  await page.goto("/korv/logon/ui/iab.html");
  await page.waitForURL(/#/);
  await page.evaluate(`showScreen({ viewID: "enterRegistrationInfo" }, {})`);
  await page.getByRole("button", { name: cancel }).waitFor();
  await page.evaluate(`vek.m.MessageBox.confirm("?")`);
  await page.locator(".vekMDialog").getByRole("button", { name: cancel }).waitFor();

  expect(failed).toEqual([]);
  expect(fetched.filter((path) => /^\/resources\/vek\/m\/.*\.properties$/.test(path))).toEqual([
    `/resources/vek/m/messagebundle${file}.properties`,
  ]);
});
