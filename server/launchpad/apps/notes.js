// Shows how a launchpad's app uses the client: the note lies in the vault that the passcode protects.
vek.ui.define([], () => () => {
  const { Button, Label, MessageBox, MessageToast, TextArea, VBox } = vek.m;
  const KEY = "sampleNote";

  const note = new TextArea("note", { rows: 8, width: "100%", enabled: false });
  const fail = () => MessageBox.error("The vault could not be opened.");
  const load = () => vek.Logon.get((text) => note.setValue(text ?? "").setEnabled(true), fail, KEY);
  const save = () => note.getEnabled() && vek.Logon.set(() => MessageToast.show("Saved"), fail, KEY, note.getValue());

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
