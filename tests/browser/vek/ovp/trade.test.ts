// The overview over a service that differs from "sales": keys of several parts, drafts, two currencies, labels that are
// alike, and value lists over the cards' own records.
import type { PageConfiguration } from "vek/ovp/app/configuration";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import manifest from "../../../../server/launchpad/apps/overview/trade/manifest.json";
import { actionDialog, showCard, startSales } from "./cards/showCard";
import { defineApp } from "./overviewPage";

const configuration = manifest["vek.ovp"] as unknown as PageConfiguration;

test("each card has the records of its own filter and the page's, and says what it can't filter by", async () => {
  const app = defineApp(configuration, undefined, "trade");
  const page = await app.open();
  await expect.poll(app.loaded).toBe("card1_company card2_north card5_customers");
  const selection = new SelectionVariant()
    .addSelectOption("Region", "I", "EQ", "South")
    .addSelectOption("CustomerID", "I", "NE", "C1")
    .addSelectOption("CustomerID", "I", "NE", "C3");
  page.getGlobalFilter()?.setDataSuiteFormat(selection.toJSONString(), true);
  page.getGlobalFilter()?.search();
  const rowsOf = (id: string) => app.rowsOf(id).map((text) => text?.replace(/\s/g, ""));
  const scopeOf = (id: string) => app.wrapperOf(id).querySelector(".vekOvpCardScope")?.textContent ?? "";
  await expect
    .poll(() => ["card1_company", "card2_north", "card5_customers"].map(rowsOf))
    .toEqual([["Boats4,900,000EUR", "Boats3,400,000GBP", "Nets0.45GBP"], [], ["SolluBoats4,741GBPSouth"]]);
  expect(["card1_company", "card5_customers", "card6_orders"].map(scopeOf)).toEqual([
    "Not filtered by Customer",
    "",
    "",
  ]);
  await expect.poll(() => app.wrapperOf("card6_orders").textContent).toContain("1004");
});

test("a stack's cards have their own record's records alone", async () => {
  const { model } = await startSales({}, "trade");
  const { all, texts } = showCard(model, configuration.cards?.card7_stack as never);
  await expect.poll(() => texts(".vekOvpStackContent")).toEqual(["3 of 3"]);
  all(".vekOvpStackContent")[0].click();
  const streamed = () =>
    [...document.querySelectorAll(".vekOvpObjectStreamItem")].map((item) =>
      [...item.querySelectorAll("li.vekMLIB .vekMText")]
        .flatMap(({ textContent: text }) => (/^1\d+$/.test(text ?? "") ? text : []))
        .join(),
    );
  await expect.poll(streamed).toEqual(["1001,1002", "1004", "1006"]);
});

test("an action sends the day and the amount that were typed, in German", async () => {
  const configurationOfPage = vek.ui.getCore().getConfiguration();
  const language = configurationOfPage.getLanguage();
  configurationOfPage.setLanguage("de");
  onTestFinished(() => void configurationOfPage.setLanguage(language));
  const { model, service } = await startSales({}, "trade");
  const { all, texts } = showCard(model, configuration.cards?.card6_orders as never);
  await expect.poll(() => texts(".vekOvpCardTitle")).toEqual(["Next order: 1001"]);
  all("button").at(-1)?.click();
  const dialog = actionDialog();
  const fields = () => [...(dialog.getDomRef()?.querySelectorAll<HTMLInputElement>("input:not([readonly])") ?? [])];
  await expect.poll(fields).toHaveLength(2);
  const [due, fee] = fields();
  await userEvent.fill(due, "01.02.2027");
  await userEvent.fill(fee, "1.250");
  dialog.getBeginButton()?.getDomRef()?.click();
  await expect
    .poll(async () =>
      decodeURIComponent(String((await service.requests()).flat(2).filter((line) => String(line).startsWith("POST")))),
    )
    .toBe("POST Postpone?OrderID='1001'&IsActiveEntity=true&Due=datetime'2027-02-01T00:00:00'&Fee=1250M");
  // It is open no more.
  await expect.poll(() => texts(".vekOvpCardTitle")).toEqual(["Next order: 1002"]);
});
