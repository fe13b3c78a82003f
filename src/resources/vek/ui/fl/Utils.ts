import log from "vek.util.log";

export default { log };
