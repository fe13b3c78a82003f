// The app's built-in configuration; docs/client.md explains the keys. With a `nuvraURL`, no user is asked for one.
globalThis.nuvra_client_appConfig = {
  appID: "com.vek.nuvra.client",
  nuvraURL: "",
  nuvraURLIsKorv: false,
  multiUser: false,
  certificate: "",
  federated_certificate: "",
  autoSelectSingleCert: false,
  // For apps without a Korv server; with one, the server's policy applies.
  passcodePolicy: {
    expirationDays: "0",
    hasDigits: "false",
    hasLowerCaseLetters: "false",
    hasSpecialLetters: "false",
    hasUpperCaseLetters: "false",
    defaultAllowed: "true",
    lockTimeout: "300",
    minLength: "8",
    minUniqueChars: "0",
    retryLimit: "10",
    allowFingerprint: "true",
  },
  keysize: "",
  idpLogonURL: "",
  deleteClientCertificatesOption: false,
};
