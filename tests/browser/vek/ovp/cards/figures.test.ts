import { expect, test } from "vitest";
import overview from "../../../../../server/launchpad/apps/overview/trade/manifest.json";
import { showCard, startSales } from "./showCard";

const { card1_company, card2_north, card3_south, card4_share } = overview["vek.ovp"].cards;

type Figure = [region: string, line: string, currency: string, sold: number | null, planned: number | null];

/** What the cards of the company, the North, the South and the product lines say: heads, then rows or a chart's labels. */
test.each<[string, Figure[], string[]]>([
  [
    "in two currencies, with a credit note",
    [
      ["North", "Boats", "EUR", 11_500_000, 12_000_000],
      ["North", "Repairs", "EUR", -1_400_000, -1_500_000],
      ["South", "Boats", "GBP", 3_400_000, 3_100_000],
    ],
    [
      "10.1 M EUR ▼ 10.5M -3.81%; 3.4 M GBP ▲ 3.1M 9.68%; Boats 11,500,000 EUR; Repairs -1,400,000 EUR; Boats 3,400,000 GBP",
      "10.1 M EUR ▼ 10.5M -3.81%; Boats 11,500,000 EUR; Repairs -1,400,000 EUR",
      "3.4 M GBP ▲ 3.1M 9.68%; 3.40M; 3.10M",
      "10.1M; 3.4M",
    ],
  ],
  [
    "below zero and below one",
    [
      ["North", "Boats", "EUR", -3_200_000, -3_400_000],
      ["South", "Boats", "GBP", 0.45, 0.5],
      ["South", "Nets", "GBP", 0.6, 0.75],
    ],
    [
      "1.05 GBP ▼ 1.25 -16.00%; -3.2 M EUR ▲ -3.4M 5.88%; Boats -3,200,000 EUR; Boats 0.45 GBP; Nets 0.60 GBP",
      "-3.2 M EUR ▲ -3.4M 5.88%; Boats -3,200,000 EUR",
      "1.05 GBP ▼ 1.25 -16.00%; 0.75; 0.60; 0.50; 0.45",
      "1.05",
    ],
  ],
  [
    "with gaps",
    [
      ["North", "Boats", "EUR", null, 5],
      ["South", "Boats", "EUR", 4.7, null],
      ["South", "Nets", "EUR", 4.1, 4],
    ],
    [
      "8.8 EUR ▼ 9 -2.22%; Boats 4.70 EUR; Nets 4.10 EUR",
      "– EUR 5; Boats – EUR",
      "8.8 EUR ▲ 4 120.00%; 4.70; 4.10; 4.00",
      "8.8",
    ],
  ],
])("figures %s are the same in all cards", async (_, figures, expected) => {
  const { model, service } = await startSales({}, "trade");
  const records = figures.map(([Region, Line, Currency, Sold, Planned], index) => ({
    ...{ ID: String(index), Region, Line, Currency, Sold, Planned },
  }));
  await service.call("clear", "Totals");
  await service.call("fill", "Totals", records);
  const shown = [card1_company, card2_north, card3_south, card4_share].map((card) => showCard(model, card as never));
  const read = () =>
    shown.map(({ texts, all }) => {
      const trends = all(".vekOvpKpi").map((node) =>
        node.querySelector(".Up") ? "▲ " : node.querySelector(".Down") ? "▼ " : "",
      );
      const heads = texts(".vekOvpKpi").map((text, index) =>
        text
          .replace(/(Target|Deviation) ?/g, "")
          .replace(/(EUR|GBP) /, `$1 ${trends[index]}`)
          .trim(),
      );
      const labels = all(".vekVizValue, .vekVizTotal, .vekVizStrong").map((node) => node.textContent);
      return [...heads, ...texts("li.vekMLIB"), ...labels].join("; ");
    });
  await expect.poll(read).toEqual(expected);
});

test("who tries a failed card again gets its key figure, too", async () => {
  const { model, service } = await startSales({}, "trade");
  await service.call("rig", "$batch", { status: 500 });
  const { texts, all } = showCard(model, card1_company as never);
  await expect.poll(() => texts(".vekOvpCardMessageError b")).toEqual(["Cannot load this card"]);
  all(".vekOvpCardMessageError button")[0].click();
  await expect.poll(() => texts(".vekOvpKpi").length).toBeGreaterThan(0);
});
