// Opening a choice of several items for the first time and again: 1,000 items (on the right) against 500. Twice as many
// may take twice as long.
const [MultiComboBox, Item] = await vek.ui.requireAsync("vek/m/MultiComboBox", "vek/ui/core/Item");
const core = vek.ui.getCore();
while (!core.isThemeApplied()) await new Promise(requestAnimationFrame);

const COUNTS = { plain: 500, framework: 1000 };

const prepare = (isAgain) => (side, host) => {
  const items = Array.from(
    { length: COUNTS[side] },
    (_, index) => new Item({ key: `k${index}`, text: `Shed ${index}` }),
  );
  const box = new MultiComboBox({ items }).placeAt(host);
  core.applyChanges();
  const close = () => box.close().getPicker().oPopup.close(0);
  if (isAgain) {
    box.open();
    close();
  }
  return {
    act: () => box.open(),
    finish() {
      const { length } = box.getPicker().getDomRef().querySelectorAll("li");
      if (length !== COUNTS[side]) throw new Error(`${length} choices instead of ${COUNTS[side]}`);
      close();
      core.getUIArea(host).destroy();
    },
  };
};

export const cases = [
  { name: "open 500 choices, and 1,000", prepare: prepare(false), runs: 15 },
  { name: "open them again", prepare: prepare(true), runs: 15 },
];
