export interface LanRelayScope {
  businessId: string;
  branchId: string;
  deviceLabel: string;
}

export interface LanRelayState {
  mode: 'inactive' | 'hosting' | 'connected';
  /** For the person who asked. */
  detail: string;
}

// Stand-in: devices find each other on the local network once they can be paired.
export const lanRelayService = {
  enable: async (_scope: LanRelayScope, _role: 'host' | 'client'): Promise<LanRelayState> => ({
    mode: 'inactive',
    detail: 'Pair this device again after the LAN upgrade to give it a private local relay credential.',
  }),
};
