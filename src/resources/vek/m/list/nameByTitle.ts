const PLACES = ".vekMPage, [role=dialog]";

/** What a list without a name of its own is told as: the page or dialog that it stands in, by the title that this has now. */
export default function nameByTitle(list?: Element | null): void {
  let place = list?.closest(PLACES);
  while (place) {
    const title = document.getElementById(`${place.id}-title`);
    if (title) list?.setAttribute("aria-labelledby", title.id);
    place = title || place.role === "dialog" ? null : place.parentElement?.closest(PLACES);
  }
}
