vek.ui.define(["vek/ui/model/Filter"], (Filter) => () => {
  const { List, SegmentedButton, SegmentedButtonItem, StandardListItem } = vek.m;

  const template = new StandardListItem({
    title: "{supplier}",
    description: "{order}",
    info: "{status}",
    infoState: "{state}",
    icon: "vek-icon://truck",
  });
  const list = new List({ items: { path: "/deliveries", template } });
  const choice = (text, ...filters) =>
    new SegmentedButtonItem({ text, press: () => list.getBinding("items").filter(filters) });
  const items = [choice("All"), choice("Held up", new Filter("state", "NE", "Success"))];
  return [new SegmentedButton({ items, width: "100%" }), list];
});
