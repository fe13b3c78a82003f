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
      // Its user was faster.
      if (note.getEnabled() && isUnsaved()) return;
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
    const write = () => vek.Logon.set(done, fail, KEY, text);
    const ask = () =>
      MessageBox.confirm("Another window has saved a newer note. Replace it with this one?", {
        title: "Replace the newer note?",
        actions: ["Replace", MessageBox.Action.CANCEL],
        types: { Replace: "Reject" },
        initialFocus: MessageBox.Action.CANCEL,
        onClose: (action) => action === "Replace" && write(),
      });
    vek.Logon.get((kept) => ((kept ?? "") === stored ? write() : ask()), fail, KEY);
  }

  const isUnsaved = () => (note.getFocusDomRef()?.value ?? note.getValue()) !== stored;
  // The page keeps the note while its user is elsewhere in the launchpad, but not beyond its own end.
  addEventListener("beforeunload", (event) => isUnsaved() && event.preventDefault());
  // On Windows the client has a queue of its own.
  const events = container.platformId === "windows" ? container.appEvents : document;
  // Who comes back may have written in another window.
  events.addEventListener("onVekResumeSuccess", () => isUnsaved() || load());

  if (vek.logon.Core.isInitialized()) load();
  else events.addEventListener("onVekLogonSuccess", load, { once: true });
  return new VBox({
    renderType: "Bare",
    items: [
      new Label({ text: "Encrypted, and only on this device", labelFor: note }),
      note,
      new Button({ text: "Save", type: "Emphasized", press: save }),
    ],
  }).addStyleClass("sampleForm");
});
