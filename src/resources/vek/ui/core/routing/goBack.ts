/** In milliseconds. Where nothing lies behind, no event comes. */
const PATIENCE = 1000;

let isUnderWay = false;

/** One step back in the browser's history. It goes later, and until then a second press must not lead a step further. */
export default function goBack(): void {
  if (isUnderWay) return;
  isUnderWay = true;
  const end = () => {
    isUnderWay = false;
    clearTimeout(timer);
    removeEventListener("popstate", end);
  };
  const timer = setTimeout(end, PATIENCE);
  addEventListener("popstate", end);
  history.back();
}
