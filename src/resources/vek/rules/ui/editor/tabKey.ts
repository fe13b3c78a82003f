let isLast = false;
window.addEventListener("keydown", ({ key }) => (isLast = key === "Tab"), true);
for (const type of ["pointerdown", "input"]) window.addEventListener(type, () => (isLast = false), true);

const tabKey = {
  /** Whether the user has pressed nothing since: what gets the focus now, he has gone to with this key. */
  get isLast(): boolean {
    return isLast;
  },
};

export default tabKey;
