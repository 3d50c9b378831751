// What the sample project costs: invented prices for its devices and panels.
import type { Device, Panel, Project } from '../description.ts';

export const COMPANY = {
  en: { name: 'Varo Switchboards', address: 'Second Industrial City, Street 12' },
  ar: { name: 'فارو للوحات الكهربائية', address: 'المدينة الصناعية الثانية، شارع 12' },
};

export const VAT = 0.15;

export const cents = (amount: number): number => Math.round(amount * 100) / 100;

/** Larger and stronger devices cost more. */
const priceOf = ({ w, h, d, amps, poles }: Device) =>
  cents(6 + Math.sqrt(w * h * d) / 14 + amps * poles * 0.85);

export interface PricedPart {
  partNumber: string;
  desc: string;
  maker: string;
  quantity: number;
  price: number;
}

/** The devices of these panels, one line for each product. */
export function pricedParts(panels: Panel[]): PricedPart[] {
  const parts = new Map<string, PricedPart>();
  for (const device of panels.flatMap(({ devices }) => devices)) {
    const { partNumber, desc, maker } = device;
    const key = partNumber.split(' ')[0];
    if (!parts.has(key)) parts.set(key, { partNumber, desc, maker, quantity: 0, price: priceOf(device) });
    parts.get(key)!.quantity++;
  }
  return [...parts.values()];
}

/** Each panel with its price: devices, enclosure and work, rounded to tens. */
export const pricedPanels = (project: Project) =>
  project.panels.map((panel) => {
    const devices = panel.devices.reduce((sum, device) => sum + priceOf(device), 0);
    return { panel, price: Math.round((devices * 1.4 + panel.body.w * 4) / 10) * 10 };
  });
