import type { AuthConfig, CertificateSource, CredentialSource } from "./records";

/** Works with and without `new`. */
export interface SourceConstructor<Args extends unknown[]> {
  (...args: Args): CertificateSource;
  new (...args: Args): CertificateSource;
}

function fromFile(Path: string, Password: string | undefined, CertificateKey: string): CertificateSource {
  return { Source: "FILE", Path, Password, CertificateKey };
}

function fromStore(CertificateKey?: string): CertificateSource {
  return { Source: "SYSTEM", CertificateKey };
}

function fromLogonManager(AppID: string): CertificateSource {
  return { Source: "LOGON", AppID };
}

export const certificateSources = {
  /** From a PKCS#12 file, by its path, its password and the certificate's alias in it. */
  CertificateFromFile: fromFile as SourceConstructor<Parameters<typeof fromFile>>,
  /** From the system's key store. */
  CertificateFromStore: fromStore as SourceConstructor<Parameters<typeof fromStore>>,
  /** The one that the logon core holds for an app. */
  CertificateFromLogonManager: fromLogonManager as SourceConstructor<Parameters<typeof fromLogonManager>>,
};

/** The credentials of the legacy call form as an authentication configuration. */
export function toAuthConfig(
  user?: string | null,
  password?: string | null,
  source?: CertificateSource | null,
): AuthConfig | undefined {
  const config: AuthConfig = {};
  if (user || password) config.basic = [{ type: "preset", data: { user, password } }];
  if (source) config.clientCert = [toCredentialSource(source)];
  return config.basic || config.clientCert ? config : undefined;
}

function toCredentialSource(source: CertificateSource): CredentialSource {
  switch (source.Source) {
    case "FILE":
      return {
        type: "file",
        data: { path: source.Path, password: source.Password, certificateKey: source.CertificateKey },
      };
    case "SYSTEM":
      return { type: "preset", data: { certificateKey: source.CertificateKey } };
    case "LOGON":
      return { type: "logon", data: { appid: source.AppID } };
  }
}
