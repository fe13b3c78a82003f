// The name under which older apps ask for the log, which is `vek.util.log`.
vek.util.declare("vek.util.logger", false);

export {};
