using System.Collections;
using System.Reflection;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class RefusedChangeScenarios
{
    private const int GearDraw = 1005;

    /// <summary>For these requests, the callback also runs if the service has refused them.</summary>
    private static readonly KQ_API[] AlwaysCallBack =
    [
        kq_friend,
        kq_save_buffs,
        kq_stage_result,
        kq_costume_equip,
        kq_costume_select,
        kq_costume_mix,
    ];

    /// <summary>If the service refuses these requests, no message says so.</summary>
    private static readonly KQ_API[] Silent =
    [
        kq_friend,
        kq_send_gold,
        kq_use_odin,
        kq_mini_game_clear,
        kq_plunderpoint_exchange,
        kq_costume_purchase,
        kq_costume_modify,
        kq_costume_modify_rollback,
    ];

    private readonly Completion completion = new();

    /// <summary>Sends every request that changes the account, with any values that fit.</summary>
    [Fact]
    public void A_refused_change_brings_an_error_message_and_nothing_else()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 60, prepare: (hero, _) =>
            hero.JoinGuild("Nightjar")
        );
        var account = player.Account;
        KQ_API? refused = null;
        scenario.Lockstep.Fate = (_, call) =>
        {
            if (refused != null || !IsChange(call))
                return Mishap.None;
            refused = Enum.Parse<KQ_API>(call);
            return Mishap.Denied;
        };

        List<string> mistakes = [];
        int refusalCount = 0;
        foreach (var change in typeof(KQ_AccountCtrl).GetMethods().Where(IsChange))
        {
            refused = null;
            completion.HasRun = false;
            player.HeroRecord.ResetSTAGE(StageIds.Adventure);
            object?[] values = [.. change.GetParameters().Select(parameter => CreateValue(parameter, player))];
            var request = player.InGame(() => account.Start((IEnumerator)change.Invoke(account, values)!));
            player.WaitFor(() => request.IsDone || HasMessage());
            player.Step(2);
            bool hasMessage = HasMessage();
            player.WaitFor(() =>
            {
                if (HasMessage())
                    player.PressEscape();
                return request.IsDone && !HasMessage();
            });

            if (refused == kq_guild_plunder_start)
                player.WaitForTown().GoTo(KQ_Constant.m_strSceneInven).WaitUntilIdle();

            if (refused is not { } call)
                continue;
            refusalCount++;
            if (completion.HasRun && !AlwaysCallBack.Contains(call))
                mistakes.Add($"{call} counts as a success.");
            if (!hasMessage && !Silent.Contains(call))
                mistakes.Add($"{call} shows no message.");
            if (player.FrontPopup is { } popup)
                mistakes.Add($"{call} opens {popup.Window.Name}.");

            // After some refusals, the game wants to load the account again. That would hide wrong changes.
            account.a_bDBSync = true;
        }

        Assert.True(mistakes.Count == 0, string.Join('\n', mistakes));
        Assert.InRange(refusalCount, 50, 100);
        player.AssertSameDataAsService();

        bool HasMessage() => player.Find("popup_msgbox") != null;
    }

    /// <summary>True for methods that send a request which changes the account.</summary>
    private static bool IsChange(MethodInfo method) =>
        StepTable.Rows.Any(step => step.ChangesAccount && method.Name == $"Do{step.Step}");

    private static bool IsChange(string call) =>
        StepTable.Rows.Any(step =>
            step.ChangesAccount
            && step.Call is not (kq_begin_update or kq_commit_update_mission)
            && CallTable.NameOf(step.Call) == call
        );

    private object? CreateValue(ParameterInfo parameter, Player player)
    {
        var type = parameter.ParameterType;
        object[] examples =
        [
            new Callback(completion, nameof(Completion.Run)),
            player.HeroRecord,
            player.HeroRecord.a_vITEMs.OfType<KQ_GearItem>().First(),
            player.HeroRecord.a_dicSKILLs.Values.First(),
            player.Missions.Missions.First(),
            new long[1],
            "1",
        ];
        return parameter.Name switch
        {
            "iStageID" => StageIds.Adventure,
            "iShopID" => GearDraw,
            "iIDs" => new int[3],
            "iGroupIDs" => new int[5],
            "lResourcesValue" => new long[3],
            "iReleaseGroupID" => new long[10],
            "lEXP" => 0L, // The hero has earned none, so the game can't take any back.
            _ when type.IsPrimitive => Convert.ChangeType(1, type),
            _ when type.IsValueType => Activator.CreateInstance(type),
            _ => Array.Find(examples, type.IsInstanceOfType),
        };
    }

    private sealed class Completion
    {
        public bool HasRun { get; set; }

        public void Run(object? first = null, object? second = null) => HasRun = true;
    }
}
