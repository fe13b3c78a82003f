// Shows how a launchpad's app uses the client: the note lies in the vault that the passcode protects.
vek.ui.define([], () => () => {
  const { Button, Label, MessageBox, MessageToast, MessageStrip, TextArea, VBox } = vek.m;
  // A browser by itself has no vault.
  if (!vek.Logon) return new MessageStrip({ text: "Open the launchpad in the client to write notes.", showIcon: true });

  const KEY = "sampleNote";

  const note = new TextArea("note", { rows: 8, width: "100%", enabled: false });
  const tell = (message) => () => MessageBox.error(message);
  let stored = "";

  function load() {
    const show = (text) => {
      stored = text ?? "";
      note.setValue(stored).setEnabled(true);
    };
    vek.Logon.get(show, tell("The note could not be read. Open it again to try once more."), KEY);
  }

  function save() {
    if (!note.getEnabled()) return;
    const text = note.getValue();
    const done = () => {
      stored = text;
      MessageToast.show("Saved");
    };
    const fail = tell("The note isn't saved yet. Free some storage on this device, then save it again.");
    vek.Logon.set(done, fail, KEY, text);
  }

  // The page keeps the note while its user is elsewhere in the launchpad, but not beyond its own end.
  addEventListener("beforeunload", (event) => {
    const text = note.getFocusDomRef()?.value ?? note.getValue();
    if (text !== stored) event.preventDefault();
  });

  if (vek.logon.Core.isInitialized()) load();
  else document.addEventListener("onVekLogonSuccess", load, { once: true });
  return new VBox({
    renderType: "Bare",
    items: [
      new Label({ text: "Encrypted, and only on this device", labelFor: note }),
      note,
      new Button({ text: "Save", type: "Emphasized", press: save }),
    ],
  }).addStyleClass("sampleForm");
});
