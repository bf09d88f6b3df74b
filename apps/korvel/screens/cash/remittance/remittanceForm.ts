export interface RemittanceForm {
  counted: string;
  overallReason: string;
  destination: string;
  recipientName: string;
  location: string;
  referenceNumber: string;
}

/** "YYYY-MM-DD" and "HH:MM" in the Philippines. */
export interface HandOverTime {
  date: string;
  time: string;
}
