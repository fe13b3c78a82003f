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
  // The frames that the page has shown since left steps of their own, which lead nowhere. Older browsers count them.
  if (globalThis.navigation?.canGoBack) navigation.back().finished?.catch(() => {});
  else history.back();
}
