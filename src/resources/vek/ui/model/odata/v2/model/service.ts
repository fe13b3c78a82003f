/*
 * Builds the addresses and headers with which the model speaks to its service, and passes on what
 * becomes of metadata and annotations. Headers come from the application, the model and the single
 * call, and are merged when a request is made. Once the metadata is there, listeners are told
 * first and the bindings are started after that. The meta model is created on first use, and
 * bindings are checked again when it has loaded.
 */
import type { VekEvent } from "vek/ui/base/Event";
import log from "vek.util.log";
import type { MaybeContext } from "../../../types";
import type { Annotations } from "../../AnnotationParser";
import headerOf from "../../client/headerOf";
import type { HeaderMap } from "../../client/records";
import type { EntitySet, ServiceMetadata } from "../../metadata/schema";
import ODataMetaModel from "../../ODataMetaModel";
import type ODataModel from "../ODataModel";

/** What the model knows of its service: addresses, headers, metadata and annotations. */
const service = {
  /** Replaces the application's headers. The model's own ones win over them. */
  setHeaders(this: ODataModel, headers?: HeaderMap): void {
    // A copy, so that later changes to the caller's object do not reach the requests.
    this.mCustomHeaders = { ...headers };
    this.oAnnotations?.setHeaders(headers);
  },

  // Names are compared without regard to case, and the last source wins with its own spelling. If
  // the application sets "Accept" and the call sets "accept", one header named "accept" goes out,
  // with the call's value.
  _getHeaders(this: ODataModel, callHeaders?: HeaderMap): HeaderMap {
    const byName = new Map<string, [string, string]>();
    for (const headers of [this.mCustomHeaders, this.oHeaders, callHeaders]) {
      for (const name in headers) byName.set(name.toLowerCase(), [name, headers[name]]);
    }
    return Object.fromEntries(byName.values());
  },

  _getHeader: headerOf,

  /** An answer without an id does not end the session. */
  _setSessionContextIdHeader(this: ODataModel, id?: string): void {
    if (id) this.sSessionContextId = id;
  },

  /** Inside a `$batch` the address is relative to the service root. */
  _createRequestUrl(
    this: ODataModel,
    path: string,
    context?: MaybeContext,
    parameters: (string | undefined)[] = [],
    inBatch?: boolean,
  ): string {
    const resource = this._normalizePath(path, context);
    // The pattern splits at the first question mark and keeps everything behind it:
    // "Products?$top=2" contributes "$top=2". Empty parts are dropped, so no stray "&" or "?"
    // appears.
    const query = [...this.aUrlParams, path.split(/\?(.*)/)[1], ...parameters].filter(Boolean).join("&");
    return (inBatch ? resource.slice(1) : this.sServiceUrl + resource) + (query && `?${query}`);
  },

  /** The absolute path without a query. A relative path that has no context starts at the root. */
  _normalizePath(this: ODataModel, path: string, context?: MaybeContext): string {
    const [plain] = path.split("?");
    return this.resolve(plain, context) ?? (this.resolve(`/${plain}`) as string);
  },

  getServiceMetadata(this: ODataModel): ServiceMetadata | undefined {
    return this.oMetadata.getServiceMetadata();
  },

  refreshMetadata(this: ODataModel): Promise<void> {
    return this.oMetadata.refresh();
  },

  _initializeMetadata(this: ODataModel): void {
    // The metadata may arrive after the model was destroyed; its bindings must not be started
    // then.
    if (this.bDestroyed) return;
    this.oMetadata.detachFailed(this.onMetadataFailed, this);
    this.fireMetadataLoaded({ metadata: this.oMetadata });
    for (const binding of this.aBindings) {
      // Bindings that know an initial state are initialized now that types can be looked up; the
      // others just compare their values.
      if ("bInitial" in binding) binding.initialize();
      else binding.checkUpdate();
    }
  },

  onMetadataFailed(this: ODataModel, event: VekEvent): void {
    this.fireMetadataFailed(event.getParameters());
  },

  onAnnotationsLoaded(this: ODataModel, event: VekEvent): void {
    this.fireAnnotationsLoaded(event.getParameters());
  },

  onAnnotationsFailed(this: ODataModel, event: VekEvent): void {
    this.fireAnnotationsFailed(event.getParameters());
  },

  getMetaModel(this: ODataModel): ODataMetaModel {
    if (this.oMetaModel) return this.oMetaModel;
    // Stored before it has loaded, so that further calls get the same instance.
    this.oMetaModel = new ODataMetaModel(this.oMetadata, this.oAnnotations, {
      addAnnotationUrl: (urls) => this.addAnnotationUrl(urls),
      annotationsLoadedPromise: this.pAnnotationsLoaded,
    });
    this.oMetaModel.loaded().then(
      () => {
        // Until this is set, lookups of "/##" paths give null. The check that follows lets
        // bindings pick up the real values.
        this.bMetaModelLoaded = true;
        this.checkUpdate(false, false, undefined, true);
      },
      (reason) => {
        // The annotations fail with the list of their sources' errors.
        const error = Array.isArray(reason) ? reason[0] : reason;
        const parseError = error.source?.document?.parseError;
        log.error(
          `error in ODataMetaModel.loaded(): ${error.message || parseError?.reason}`,
          parseError?.srcText,
          "vek.ui.model.odata.v2.ODataModel",
        );
      },
    );
    return this.oMetaModel;
  },

  /** Loads further annotation documents, and further metadata from addresses that contain "$metadata". */
  async addAnnotationUrl(
    this: ODataModel,
    given: string | string[],
  ): Promise<{ annotations: Annotations; entitySets: EntitySet[] }> {
    // An entry such as "$metadata?a=1" is taken relative to the service URL; others stay as given.
    const urls = [given].flat().map((url) => (url.startsWith("$metadata") ? `${this.sServiceUrl}/${url}` : url));
    const added = await this.oMetadata._addUrl(urls.filter((url) => url.includes("$metadata")));
    // Metadata documents can carry annotations too. These are added before the separate annotation
    // documents, whose loading starts after this wait. If a step fails, the call rejects and the
    // later steps do not run.
    await Promise.all(
      added.map(({ metadataString }) => this.oAnnotations.addSource({ type: "xml", data: metadataString })),
    );
    await this.oAnnotations.addSource(urls.filter((url) => !url.includes("$metadata")));
    return { annotations: this.oAnnotations.getData(), entitySets: added.flatMap(({ entitySets }) => entitySets) };
  },
};

export default service;
