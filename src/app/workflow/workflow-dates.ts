import dayjs from 'dayjs';

const format = (pattern: string) => (time: number | string | null | undefined) => {
  const date = dayjs(Number(time));
  return time && date.isValid() ? date.format(pattern) : '';
};

/** "Tue, 5 Mar 24 - 02:07 PM"; empty without a time. */
export const longDate = format('ddd, D MMM YY - hh:mm A');

/** "5 Mar 2024, 2:07 PM" */
export const shortDate = format('D MMM YYYY, h:mm A');
