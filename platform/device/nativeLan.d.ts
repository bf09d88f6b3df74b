/**
 * Types for react-native-zeroconf, with the calls that lan makes: listening, publishing and
 * scanning, and the undoing of each.
 */
declare module 'react-native-zeroconf' {
  export interface Service {
    name: string;
    /**
     * Port, addresses and txt may be missing, so a listener must check them before use.
     */
    port?: number;
    addresses?: string[];
    txt?: Record<string, string>;
  }
  export default class Zeroconf {
    on(event: 'resolved', listener: (service: Service) => void): void;
    on(event: 'error', listener: (error: Error) => void): void;
    scan(type: string, protocol: string, domain: string, implementation: string): void;
    stop(implementation: string): void;
    /**
     * In order: type, protocol, domain, name, port, txt and implementation.
     */
    publishService(
      ...service: [string, string, string, string, number, Record<string, string>, string]
    ): void;
    unpublishService(name: string, implementation: string): void;
    removeDeviceListeners(): void;
  }
}
