vek.ui.define([], () => (_model, work) => {
  const { Button, HBox, Input, List, MessageToast, StandardListItem } = vek.m;

  async function add() {
    const text = field.getValue();
    if (!text.trim() || button.getBusy()) return;
    button.setBusy(true);
    const isAdded = await work.add("tasks", { title: text.trim(), done: false });
    button.setBusy(false);
    if (!isAdded) return;
    MessageToast.show("Added");
    // Its user may have typed on.
    if (field.getValue() === text) field.setValue("");
  }

  function tick(event) {
    for (const item of event.getParameter("listItems")) {
      const { id, title, done } = item.getBindingContext().getObject();
      work.change(`tasks/${id}`, { title, done });
    }
  }

  const field = new Input({ placeholder: "New task", submit: add });
  const button = new Button({ text: "Add", type: "Emphasized", press: add });
  return [
    new HBox({ renderType: "Bare", items: [field, button] }).addStyleClass("sampleRow"),
    new List({
      mode: "MultiSelect",
      includeItemInSelection: true,
      items: { path: "/tasks", template: new StandardListItem({ title: "{title}", selected: "{done}" }) },
      selectionChange: tick,
    }).addStyleClass("sampleTasks"),
  ];
});
