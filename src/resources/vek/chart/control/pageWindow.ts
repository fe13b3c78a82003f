const PAGE_SIZE = 500;
/** The keys stop exactly at the end of a page, which as a share may fall just short of it. */
const ROUNDING = 1e-9;

export interface PageWindow {
  page: number;
  start: number;
  length: number;
  /** Where in the page the position is, as a share of it. */
  offset: number;
}

/**
 * The records to hold at a scroll position: its page and the one before. The last page takes in the remainder.
 * @param total More than two pages.
 * @param position A share of the total.
 */
function pageWindow(total: number, position: number): PageWindow {
  const last = Math.floor(total / PAGE_SIZE) - 1;
  const page = Math.min(Math.floor((total * position) / PAGE_SIZE + ROUNDING), last);
  const extent = PAGE_SIZE + (page === last ? total % PAGE_SIZE : 0);
  return {
    page,
    start: Math.max(page - 1, 0) * PAGE_SIZE,
    length: extent + (page ? PAGE_SIZE : 0),
    offset: (total * position - page * PAGE_SIZE) / extent,
  };
}

export default Object.assign(pageWindow, { PAGE_SIZE });
