import type { SupplierType } from '../signin/organisation';
import type { Resource } from '../library/resource';

/** A company that supplies the organisation with goods or services. */
export interface Supplier {
  /** -1 until saved. */
  supplierId: number;
  name: string | null;
  contactName: string | null;
  email: string | null;
  address: string | null;
  /** In international form, like the fax number. */
  phoneNumber: string | null;
  fax: string | null;
  /** Joined by "|". */
  goodsSupplied: string | null;
  orderNotes: string | null;
  notes: string | null;
  deliveriesOnMonday: boolean;
  deliveriesOnTuesday: boolean;
  deliveriesOnWednesday: boolean;
  deliveriesOnThursday: boolean;
  deliveriesOnFriday: boolean;
  deliveriesOnSaturday: boolean;
  deliveriesOnSunday: boolean;
  /** Above 0 for a supplier of the whole organisation group, which one organisation may not change. */
  organisationGroupId: number | null;
  organisationId: number | null;
  certificateNumber: string | null;
  /** When the certificate expires, in epoch milliseconds; the date editor gives them as a text. */
  expiryDate: number | string | null;
  expiryDateAsDate: string | null;
  /** 1 or 0 once the check box was edited. */
  exemptFromDUZ: boolean | number;
  approved: boolean | number;
  supplierTypeName: string | null;
  supplierTypeId: number | null;
  resources: Resource[] | null;
}

/** Offered until the organisation names its own. */
export const DEFAULT_SUPPLIER_TYPES: SupplierType[] = [
  { supplierTypeId: 1, name: 'Goods' },
  { supplierTypeId: 2, name: 'Services' },
];

export const createSupplier = (organisationId: number): Supplier => ({
  supplierId: -1,
  name: null,
  contactName: null,
  email: null,
  address: null,
  phoneNumber: null,
  fax: null,
  goodsSupplied: null,
  orderNotes: null,
  notes: null,
  deliveriesOnMonday: false,
  deliveriesOnTuesday: false,
  deliveriesOnWednesday: false,
  deliveriesOnThursday: false,
  deliveriesOnFriday: false,
  deliveriesOnSaturday: false,
  deliveriesOnSunday: false,
  organisationGroupId: null,
  organisationId,
  certificateNumber: null,
  expiryDate: null,
  expiryDateAsDate: null,
  exemptFromDUZ: false,
  approved: false,
  supplierTypeName: null,
  supplierTypeId: null,
  resources: null,
});
