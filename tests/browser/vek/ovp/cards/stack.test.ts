import Text from "vek/m/Text";
import CustomData from "vek/ovp/ui/CustomData";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import KeyCodes from "vek.util.keycodes";
import { expect, test } from "vitest";
import cards from "../../../../gallery/salesCards";
import { show } from "../../../show";
import { actionDialog, press, showCard, startSales, watchNavigation } from "./showCard";

const inStream = (selector: string) => [...document.querySelectorAll<HTMLElement>(`.vekOvpObjectStream ${selector}`)];
const titles = () => inStream(".vekOvpCardTitle").map((title) => title.textContent);
const background = () => document.getElementById("objectStreamBackgroundId");

async function openStack(card: typeof cards.quotes, count: string, changes = {}) {
  const sales = await startSales();
  const shown = showCard(sales.model, card, changes);
  await expect.poll(() => shown.texts(".vekOvpStackContent")).toEqual([count]);
  const [content] = shown.all(".vekOvpStackContent");
  content.focus();
  press(content, KeyCodes.SPACE);
  return { ...sales, ...shown, content };
}

const firstFour = { filters: [{ path: "QuoteID", operator: "LE", value1: "Q-8844" }] };

test("a stream has a quick view for each record, follows an action, and gives the focus back", async () => {
  const trips = watchNavigation();
  const { content, texts } = await openStack(cards.quotes, "4 of 4", firstFour);
  expect(titles()).toEqual(["Quote: Q-8841", "Quote: Q-8842", "Quote: Q-8843", "Quote: Q-8844"]);
  const items = () => inStream(".vekOvpObjectStreamItem");
  const place = () =>
    [...items(), ...inStream(".vekOvpObjectStreamClose")].indexOf(document.activeElement as HTMLElement);
  const keys = [KeyCodes.END, KeyCodes.ARROW_LEFT, KeyCodes.F6, KeyCodes.TAB, KeyCodes.HOME, KeyCodes.ARROW_RIGHT];
  expect(keys.map((key) => press(document.activeElement, key) ?? place())).toEqual([4, 3, 5, 3, 0, 1]);
  press(document.activeElement, KeyCodes.ENTER);
  press(inStream(".vekOvpStackPlaceHolderLabelsContainer")[0], KeyCodes.ENTER);
  expect(trips.map(({ selection }) => selection.includes("QuoteID I EQ Q-8842"))).toEqual([true, false]);

  items()[1].querySelector<HTMLElement>(".vekMBtnAccept, button:last-of-type")?.click();
  actionDialog().getBeginButton()?.firePress();
  await expect.poll(actionDialog).toBeUndefined();
  await expect.poll(titles).toEqual(["Quote: Q-8841", "Quote: Q-8843", "Quote: Q-8844"]);
  // A destroyed card goes at once, and its place in the strip with the next drawing.
  await expect
    .poll(() => [texts(".vekOvpStackContent"), items().map((item) => item.tabIndex)])
    .toEqual([["3 of 3"], [-1, 0, -1, -1]]);

  press(items()[1], KeyCodes.ESCAPE);
  expect([background(), document.activeElement]).toEqual([null, content]);
  await expect.poll(() => document.querySelector(".vekMMessageToast")).toBeNull();
});

test("resting on an edge moves the strip, and leaving it makes that the scroll position", async () => {
  await openStack(cards.quotes, "4 of 4", firstFour);
  const [[wrapper], [strip], [left], [right]] = [
    "ObjectStreamCont",
    "ObjectStreamScroll",
    "OSEdgeLeft",
    "OSEdgeRight",
  ].map((name) => inStream(`.vekOvp${name}`));
  expect([left.style.opacity, right.style.opacity]).toEqual(["0", "1"]);
  right.dispatchEvent(new MouseEvent("mouseenter"));
  await expect.poll(() => strip.getBoundingClientRect().left).toBeLessThan(-20);
  const reached = strip.getBoundingClientRect().left;
  right.dispatchEvent(new MouseEvent("mouseleave"));
  expect(Math.abs(wrapper.scrollLeft + reached - 5)).toBeLessThan(2);
  expect([strip.style.transform, left.style.opacity]).toEqual(["none", "1"]);
});

test("the cards of an association follow their records, and an open stream ends without a trace", async () => {
  const { service, model, container } = await openStack(cards.ordersByCustomer, "5 of 12");
  const firstOrder = () => inStream(".vekOvpObjectStreamItem:first-child li .vekMText")[0]?.textContent;
  await expect.poll(() => [titles()[0], firstOrder()]).toEqual(["Nordhavn Steel", "SO-20391"]);
  await service.call("edit", "Customers('C1006')", { Revenue: 9_000_000 });
  model.refresh();
  await expect.poll(() => [titles()[0], firstOrder()]).toEqual(["Tessaro Packaging", "SO-20404"]);

  const id = inStream(".vekOvpCard")[0].id;
  container.destroy();
  expect([background(), inStream("*"), ElementRegistry.byId(id)]).toEqual([null, [], undefined]);
});

test.each([
  [cards.quotes, { objectStreamCardsTemplate: "vek.ovp.cards.list" }],
  [cards.ordersByCustomer, { objectStreamCardsTemplate: "vek.ovp.cards.quickview" }],
  [cards.ordersByCustomer, { objectStreamCardsNavigationProperty: "Nowhere" }],
])("a stack whose settings do not fit gives way to an error card (%#)", async (card, changes) => {
  const { model } = await startSales();
  const { texts, component } = showCard(model, card, changes);
  await expect
    .poll(() => texts(".vekOvpCardTitle, .vekOvpCardMessage b"))
    .toEqual([card.settings.title, "Cannot load this card"]);
  await expect.poll(() => component.bIsDestroyed).toBe(true);
});

test("custom data become attributes of their own name, unless that is not allowed", () => {
  const text = new Text({ text: "Title" });
  CustomData.addTo(text, { Role: "heading", "vek-ui-own": "1", "a:b": "1", "vek-ui-fastnavgroup": " X " });
  const names = show(text).getDomRef()?.getAttributeNames() ?? [];
  const written = names.filter((name) => /^(role|vek-|a:)/.test(name));
  expect(written.map((name) => `${name}=${text.getDomRef()?.getAttribute(name)}`)).toEqual([
    "role=heading",
    "vek-ui-fastnavgroup=true",
  ]);
});
