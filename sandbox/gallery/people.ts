const firstNames = ['Maya', 'Tāne', 'Aroha', 'Jonas', 'Priya', 'Wei', 'Sofia', 'Liam', 'Noor', 'Kiri'];
export const lastNames = ['Reid', 'Walker', 'Ngata', 'Berg', 'Patel', 'Chen', 'Rossi', 'Murphy', 'Haddad', 'Tamihana'];

/** A hundred people, and then the same ones again. */
export const nameOf = (index: number) => ({
  firstName: firstNames[index % 10],
  lastName: lastNames[Math.floor(index / 10) % 10],
});

export const signature = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 60"><path d="M8 40C40-20 30 90 70 30S100 70 130 25s40 40 96 4" fill="none" stroke="#123" stroke-width="3"/></svg>',
)}`;
