/** By how much the system's text is larger than usual; rows of a fixed height are multiplied by it. */
export const readZoomScale = (): number => Number(document.documentElement.style.getPropertyValue('--zoom-scale')) || 1;
