vek.ui.define([], () => (model) => {
  const { Button, HBox, Input, List, StandardListItem } = vek.m;

  function add() {
    const title = field.getValue().trim();
    if (title) model.setProperty("/tasks", [{ title, done: false }, ...model.getProperty("/tasks")]);
    field.setValue("");
  }

  const field = new Input({ placeholder: "New task", submit: add });
  const button = new Button({ text: "Add", type: "Emphasized", press: add });
  return [
    new HBox({ renderType: "Bare", items: [field, button] }).addStyleClass("sampleRow"),
    new List({
      mode: "MultiSelect",
      includeItemInSelection: true,
      items: { path: "/tasks", template: new StandardListItem({ title: "{title}", selected: "{done}" }) },
      // The tile counts over the whole list, which is the same object as before.
      selectionChange: () => model.refresh(true),
    }),
  ];
});
