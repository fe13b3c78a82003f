/** What the metadata of every card component holds. @param controllerName Extends the generic controller. */
export default function cardType(controllerName?: string, libraries: string[] = []): { library: string } {
  const customizing = controllerName && {
    "vek.ui.controllerExtensions": { "vek.ovp.cards.generic.Card": { controllerName } },
  };
  const descriptor = { version: "1.42.9", dependencies: { libs: ["vek.m", ...libraries] }, customizing };
  return { library: "vek.ovp", ...descriptor };
}
