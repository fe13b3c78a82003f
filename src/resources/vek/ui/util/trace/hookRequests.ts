import interactions, { type Interaction } from "../interactions";

/** What happens to one request: the headers that it gets, and the interaction that its cost is added to. */
export interface RequestTrace {
  headers: Record<string, string>;
  interaction?: Interaction;
}

const measured = new WeakMap<XMLHttpRequest, { interaction: Interaction; headerBytes: number }>();

/** From now on asks `trace` about every request to the page's own host. Texts are reckoned at two bytes a character. */
function hookRequests(trace: () => RequestTrace | undefined): void {
  const { prototype } = XMLHttpRequest;
  const { open, send, setRequestHeader } = prototype;

  prototype.open = function (this: XMLHttpRequest, ...given: [string, string | URL]) {
    Reflect.apply(open, this, given);
    measured.delete(this);
    const { headers = {}, interaction } = (new URL(given[1], document.baseURI).host === location.host && trace()) || {};
    if (interaction) {
      measured.set(this, { interaction, headerBytes: 0 });
      this.addEventListener("readystatechange", countAnswer);
    }
    for (const [name, value] of Object.entries(headers)) this.setRequestHeader(name, value);
  };

  prototype.setRequestHeader = function (name, value) {
    setRequestHeader.call(this, name, value);
    const request = measured.get(this);
    if (request) request.headerBytes += (name.length + String(value).length + 3) * 2;
  };

  prototype.send = function (body) {
    const request = measured.get(this);
    if (request && typeof body === "string") request.interaction.bytesSent += body.length * 2;
    send.call(this, body);
  };
}

function countAnswer(this: XMLHttpRequest): void {
  const request = measured.get(this);
  if (!request || this.readyState !== XMLHttpRequest.DONE) return;
  measured.delete(this);
  const { interaction, headerBytes } = request;
  const numberIn = (header: string) => Number(this.getResponseHeader(header)) || 0;
  interaction.bytesReceived += numberIn("content-length") + this.getAllResponseHeaders().length * 2;
  interaction.bytesSent += headerBytes;
  interaction.requestCompression =
    interaction.requestCompression !== false && this.getResponseHeader("content-encoding") === "gzip";
  interaction.networkTime += Math.round(numberIn("vek-perf-fesrec") / 1000);
  const statistics = this.getResponseHeader("vek-statistics");
  if (statistics) {
    interaction.vekStatistics.push({
      url: this.responseURL,
      statistics,
      timing: interactions.getRequestTimings().at(-1),
    });
  }
}

export default hookRequests;
