namespace Orvane.Service.Tests;

internal static class MissionSamples
{
    [Sample(KQ_API.kq_mission_getreward)]
    public static object Claim(Caller caller) =>
        caller.ChangeAccount(
            (hero, _) =>
            {
                Missions.Store(
                    hero.Service.Db,
                    hero.Account,
                    new StoredMission(Guid: 2001, Id: 2001, Complete: true, Rewarded: false, Created: 0, Progress: 200)
                );
                return new { lSerialNo = 2001, btElementIndex = 255 };
            }
        );
}
