import { expect, it } from 'vitest';
import type { Staff } from './staff';
import { PinModeEnum, StaffModel } from './staff-model';

const maya = { ...StaffModel.newStaff(1), staffId: 7, firstName: 'Maya' };
const jonas = { ...StaffModel.newStaff(1), staffId: 8, firstName: 'Jonas' };

it('lets the user sign for themselves, but asks for a PIN where one is required or the user is nobody on the roster', async () => {
  const asked: unknown[] = [];
  const modals = {
    open: async (_label: string, _load: unknown, { pinMode }: { pinMode: PinModeEnum }) => {
      asked.push(pinMode);
      return { data: jonas };
    },
  };
  const sign = (isPinRequired: boolean, userStaffId: number | null): Promise<Staff | undefined> =>
    StaffModel.getStaffPinSigning(isPinRequired, modals as never, [maya, jonas], userStaffId);

  expect(await sign(false, 7)).toBe(maya);
  expect(asked).toEqual([]);
  expect(await sign(true, 7)).toBe(jonas);
  expect(await sign(false, null)).toBe(jonas);
  expect(await sign(false, 9)).toBe(jonas);
  await StaffModel.getStaffPinAuthorise(true, modals as never, [], 7);
  expect(asked).toEqual([PinModeEnum.signing, PinModeEnum.signing, PinModeEnum.signing, PinModeEnum.logIn]);
});
