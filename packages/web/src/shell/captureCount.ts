/** "1 Erfassung", "3 Erfassungen". */
export const captureCount = (count: number) => `${count} ${count === 1 ? 'Erfassung' : 'Erfassungen'}`
