vek.ui.define(["vek/ui/model/Filter"], (Filter) => () => {
  const { List, SearchField, StandardListItem } = vek.m;

  const template = new StandardListItem({
    title: "{name}",
    description: "{role}",
    info: "{place}",
    icon: "vek-icon://person-placeholder",
  });
  const list = new List({ noDataText: "Nobody matches.", items: { path: "/people", template } });

  function search(event) {
    const filters = ["name", "role", "place"].map((path) => new Filter(path, "Contains", event.getSource().getValue()));
    list.getBinding("items").filter(new Filter(filters, false));
  }

  return [new SearchField({ placeholder: "Name, role or place", liveChange: search }), list];
});
