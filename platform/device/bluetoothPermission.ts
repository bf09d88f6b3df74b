/** Nobody is asked before there is a printer to reach. */
export const askForBluetooth = async (): Promise<boolean> => true;

export const mayUseBluetooth = async (): Promise<boolean> => true;
