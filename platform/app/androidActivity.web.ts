export const installsPackages: boolean = false;

export interface AndroidActivity {
  data?: string;
  type?: string;
  flags?: number;
  extra?: Record<string, unknown>;
}

export async function startAndroidActivity(
  _action: string,
  _options: AndroidActivity = {},
): Promise<'started' | 'not_available'> {
  return 'not_available';
}
