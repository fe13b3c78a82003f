import type { VekEvent } from "vek/ui/base/Event";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import type ListBinding from "vek/ui/model/ListBinding";
import type GeoMap from "../../map/GeoMap";
import type { MapConfiguration } from "../../map/GeoMap";
import extendCard from "../generic/extendCard";

/** A view of about 500 km. */
const CLOSE_UP = 5;

export default extendCard({
  showLabelText: undefined as unknown,
  /** A formatter runs on the control that it formats for; this one is tied to the controller. */
  _formatLabel: undefined as ((street: string) => string | undefined) | undefined,
  _oZoomingFor: undefined as ListBinding | undefined,

  connectToView(view: View): void {
    this.oView = view;
    this._formatLabel = (street) => this.formatterLabelText(street);
  },

  onInit(): void {
    this.showLabelText = this._getCardData().settings.showLabelText;
  },

  formatterGeo: (latitude: unknown, longitude: unknown): string =>
    `${Number.parseFloat(String(longitude))};${Number.parseFloat(String(latitude))};0`,

  formatterLabelText(street: string): string | undefined {
    return this.showLabelText === "true" ? street : undefined;
  },

  getCardItemsBinding(): ListBinding | undefined {
    return this.byId<GeoMap>("oGaro")?.getVos()[0]?.getBinding<ListBinding>("items");
  },

  onBeforeRendering(): void {
    this.byId<GeoMap>("oGaro")?.setMapConfiguration(this._getCardData().settings.oMapConfig as MapConfiguration);
    const binding = this.getCardItemsBinding();
    if (!binding || binding === this._oZoomingFor) return;
    this._oZoomingFor = binding;
    const zoom = () => this._zoomToSpots();
    binding.attachChange(zoom);
    this.getView().lifetime.own(() => binding.detachChange(zoom));
    // The spots may have come before the first drawing.
    zoom();
  },

  _zoomToSpots(): void {
    const map = this.byId<GeoMap>("oGaro");
    const places =
      map
        ?.getVos()[0]
        .getItems()
        .flatMap((spot) => spot._getPlace() ?? []) ?? [];
    const [longitudes, latitudes] = [places.map(({ longitude }) => longitude), places.map(({ latitude }) => latitude)];
    if (places.length > 1) map?.zoomToGeoPosition(longitudes, latitudes);
    else map?.zoomToGeoPosition(longitudes, latitudes, CLOSE_UP);
  },

  onSpotPress(event: VekEvent): void {
    this.doNavigation((event.getParameter("spot") as Element).getBindingContext());
  },

  /** The map follows its size by itself. */
  resizeCard(): void {},
});
