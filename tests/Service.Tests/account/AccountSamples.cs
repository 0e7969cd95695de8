using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class AccountSamples
{
    [Sample(KQ_API.kq_change_accid)]
    public static object ChangeLogin(Caller caller) =>
        new { strNewID = $"new {caller.Player.Name}", btNewType = KQ_AccountType.google };

    [Sample(KQ_API.kq_create_char)]
    public static object CreateCharacter(Caller caller) => new { btSlotID = 1, btCategoryID = 1 };

    [Sample(KQ_API.kq_character_select)]
    public static object SelectCharacter(Caller caller)
    {
        caller.Send(KQ_API.kq_create_char, CreateCharacter(caller));
        return new { btSlotID = 0 };
    }

    [Sample(KQ_API.kq_commit_save)]
    public static object? CommitSave(Caller caller)
    {
        caller.Send(KQ_API.kq_save_acc, new { lVerFILE = 77 });
        return null;
    }

    [Sample(KQ_API.kq_mission_update)]
    public static object UpdateMissions(Caller caller) =>
        new
        {
            DATA = Caller.Rows(
                new
                {
                    v3 = caller.Account,
                    v4 = 101,
                    v5 = 102,
                    v6 = 0,
                    v7 = 0,
                    v8 = 77,
                    v9 = 1,
                }
            ),
        };

    [Sample(KQ_API.kq_commit_update_mission)]
    public static object? CommitMissions(Caller caller)
    {
        caller.Send(KQ_API.kq_mission_update, UpdateMissions(caller));
        return null;
    }

    [Sample(KQ_API.kq_save_stageresource_result)]
    public static object LeaveField(Caller caller) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                StageRun.StartWithoutCharging(hero, StageRun.FindStageData(KQ_TutorialMGR.IntroStageID)!);
                return new { lExp = hero.Experience + 10, lGold = ledger.AmountOf(KQ_ResourceType.gold) + 10 };
            }
        );
}
