export interface PendingAccountSecret {
  email: string;
  password: string;
}

export async function saveLocalPasswordVerifier(_email: string, _password: string): Promise<void> {}

export async function verifyLocalPassword(_email: string, _password: string): Promise<boolean> {
  return false;
}

export async function hasLocalPasswordVerifier(): Promise<boolean> {
  return false;
}

export async function clearLocalPasswordVerifier(): Promise<void> {}

export async function savePendingAccountSecret(_email: string, _password: string): Promise<void> {}

export async function loadPendingAccountSecret(): Promise<PendingAccountSecret | null> {
  return null;
}

export async function clearPendingAccountSecret(): Promise<void> {}
