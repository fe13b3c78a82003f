vek.ui.define([], () => (model, work) => {
  const { Button, Input, Label, List, MessageToast, SegmentedButton, SegmentedButtonItem, StandardListItem, VBox } =
    vek.m;

  const kinds = ["Holiday", "Training", "Family"].map((kind) => new SegmentedButtonItem({ key: kind, text: kind }));
  const kind = new SegmentedButton({ items: kinds, selectedKey: "Holiday", width: "100%" });
  const send = new Button({ text: "Send request", type: "Emphasized", press: request });
  const update = (event) => send.setEnabled(event.getParameter("value") !== "");
  const length = new Input({ type: "Number", value: "1", liveChange: update });

  async function request() {
    if (send.getBusy()) return;
    const leave = model.getProperty("/leave");
    const left = leave.requests.reduce((rest, { days }) => rest - days, leave.days);
    const days = Number(length.getValue());
    const isValid = Number.isInteger(days) && days > 0 && days <= left;
    length.setValueState(isValid ? "None" : "Error").setValueStateText(`You have ${left} whole days left.`);
    if (!isValid) return length.focus();
    send.setBusy(true);
    const isSent = await work.add("leave", { kind: kind.getSelectedKey(), days });
    send.setBusy(false);
    if (!isSent) return;
    MessageToast.show("Request sent");
    // The next request is a new one. Who presses twice has meant one.
    if (Number(length.getValue()) !== days) return;
    length.setValue("");
    send.setEnabled(false);
  }

  const template = new StandardListItem({
    title: "{kind}",
    description: { path: "days", formatter: (days) => (days === 1 ? "1 day" : `${days} days`) },
    info: "{status}",
    infoState: "{state}",
    icon: "vek-icon://calendar",
  });
  return [
    new VBox({
      renderType: "Bare",
      items: [
        new Label({ text: "Kind of leave", labelFor: kind }),
        kind,
        new Label({ text: "Working days", labelFor: length }),
        // Side by side: the field's message opens under it.
        new vek.m.HBox({
          renderType: "Bare",
          items: [length, send],
        }).addStyleClass("sampleRow"),
      ],
    }).addStyleClass("sampleForm"),
    new List({ headerText: "This year", items: { path: "/leave/requests", template } }),
  ];
});
