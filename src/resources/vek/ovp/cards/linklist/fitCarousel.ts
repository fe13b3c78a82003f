import type Carousel from "vek/m/Carousel";
import Image from "vek/m/Image";
import type VBox from "vek/m/VBox";
import type { CardLayout } from "../annotations/vocabulary";
import sizes from "./sizes";

/** Fits a drawn carousel into its card on a dashboard. The picture of a single page fills what its texts leave. */
export default function fitCarousel(carousel: Carousel, header: HTMLElement, layout: CardLayout): void {
  const root = carousel.getDomRef();
  const height = sizes.carouselHeight(layout, header.offsetHeight);
  if (!root || height <= 0) return;
  root.style.height = `${height}px`;

  const pages = carousel.getPages() as VBox[];
  const parts = pages.length === 1 ? pages[0].getItems() : [];
  const picture = parts.at(-1);
  if (!(picture instanceof Image)) return;
  const room = height - (parts.length > 1 ? (parts[0].getDomRef()?.offsetHeight ?? 0) : 0);
  if (room > 0) picture.setHeight(`${room}px`);
  if (header.offsetWidth) picture.setWidth(`${header.offsetWidth}px`);
  picture.setMode("Background").setBackgroundPosition("center center");
}
