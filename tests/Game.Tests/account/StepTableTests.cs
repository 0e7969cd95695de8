using static Orvane.Game.KQ_AccountCtrl.STEP;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

public class StepTableTests
{
    // Whoever writes one of these handlers strikes its step off.
    private static readonly STEP[] HandledByLaterFeatures =
    [
        API_LOAD_FRIEND_GAME, API_LOAD_FRIEND_INVITE, API_FRIENDINVITE_GAME, API_FRIEND, API_FRIENDFIND, API_FRIENDDETAILINFO,
        API_FRIENDRAID, API_ARENA_LOAD_CHARBASE, API_ARENA_LOAD_CHARPOWERINFO, API_RANK_LOAD_CHARPOWERINFO, API_1VS1ARENA_INFO,
        API_1VS1ARENA_CHECK_FEE, API_1VS1ARENA_WAITING, API_1VS1ARENA_BOT, API_1VS1ARENA_CANCEL, API_1VS1ARENA_RESULT, API_LOAD_BANNER,
        API_LOAD_BUTTON_IMG, API_RANKING_CHARACTER, API_RANKING_EQUIPMENT, API_LOAD_SENDGOLD_TARGETS, API_LOAD_SENDGOLD_TARGET_SEARCH,
        API_LOAD_CHAT_MESSAGE, API_LOAD_ARENA_CHAMPION, API_LOAD_ARENA_CHAMPION_INFO, API_ITEM_INFO, API_GUILD_SAVE_RECOMMANDTERRITORY,
        API_SAVE_GUILD_NOTICE, API_LOAD_GUILD_NOTICE, API_ITEM_GROW_NEW, API_RANKING_MERCENARY,
        API_LOAD_MERCENARY_INFO, API_ITEM_GROW, API_ITEM_MIX, API_ITEM_ADVANCE, API_ITEM_TRANS,
        API_ITEM_SELL, API_ITEM_EQUIP, API_MISSION_GETREWARD, API_SKILL_EQUIP, API_SKILL_LEARN, API_SKILL_STATUP, API_SHOP_PURCHASE,
        API_INVEN_LEVELUP,
        API_1VS1ARENA_START_PAYMENT, API_1VS1ARENA_WIN_MAINTAIN, API_BOT_RIVIVAL, API_MAIL_GETREWARD, API_USE_ODIN,
        API_ITEM_LOCK, API_GUILD_RECOMMEND, API_GUILD_SEARCH, API_GUILD_LOAD_INVITE, API_GUILD_SAVE_INVITE, API_GUILD_CREATE,
        API_GUILD_LOAD_MEMBER, API_GUILD_SAVE_MEMBER, API_GUILD_LOAD_RANK, API_GUILD_LOAD_ASK, API_GUILD_LOAD_USERINFO,
        API_GUILD_LOAD_INVITE_FRIEND, API_GUILD_LOAD_INVITE_FRIENDINFO, API_GUILD_LOAD_REQUESTUSERINFO, API_GUILD_LOAD_TERRITORYINFO,
        API_GUILD_LOAD_TERRITORYRANK, API_GUILD_LOAD_TERRIMEMBERRANK, API_GUILD_LOAD_PLUNDERRESULT, API_GUILD_SAVE_INFORMATION,
        API_GUILD_TERRITORY_JOIN, API_GUILD_TERRITORY_RESULT, API_GUILD_PLUNDER_START, API_GUILD_PLUNDER_RESULT,
        API_GUILD_LOAD_SKILL, API_SEND_GOLD, API_MYSTERY_LOAD_REWARD, API_LOAD_HALL_OF_HONOR, API_HALL_OF_HONOR_DETAILINFO,
        API_DAILY_PLUNDER_RANK, API_PLUNDERPOINT_EXCHANGE, API_OPTION_TRANS, API_GEARSET_CHANGE, API_COSTUME_EQUIP, API_COSTUME_SELECT,
        API_COSTUME_GROW, API_COSTUME_MIX, API_COSTUME_ADVANCE, API_COSTUME_SELL, API_COSTUME_PURCHASE, API_COSTUME_LOCK,
        API_COSTUME_MODIFY, API_COSTUME_MODIFY_ROLLBACK, API_REINFORCE, API_SAVE_CHAR_ANCIENT, API_SAVE_ITEM_ANCIENT,
        API_SAVE_RESOURCES_ANCIENT, API_SAVE_LIBERATE_ANCIENT, API_SAVE_PASSIVE_ANCIENT, API_PLUNDER_DAILY_RANK,
        API_PLUNDER_DAILY_TEAM_INFO, API_PLUNDER_BATTLE_INFO, API_ITEM_RATE_MIX, API_MINI_GAME_CLEAR, API_SAVE_MINI_GAME,
        API_SAVE_MERCENARY_POINT, API_ITEM_EQUIP_AUTO, API_MELEE_REWARD, API_MELEE_POINT_REWARD, API_FRIENDCHARLIST,
        API_GUILD_LOAD_CHARINFO, API_LOAD_SENDGOLD_TARGET_INFO,
    ];

    private static readonly STEP[] WithoutACall =
        [API_RELOAD_DATA, API_STEAL_DEVICE_FOR_BU, API_STAGE_RESULT_ITEM_COMMIT, STEP.Wait, Next, Completed, Count];

    [Fact]
    public void EveryStepHasItsCallAndAHandlerThatTakesItsValues()
    {
        Assert.Equal(WithoutACall, Enum.GetValues<STEP>().Except(StepTable.Rows.Select(row => row.Step)));
        Assert.All(
            StepTable.Rows.Where(row => row.Sent != null), row => Assert.Equal(CallTable.ParametersOf(row.Call).Count, row.Sent!.Length));

        var unhandled = StepTable.Rows.Where(
            row => !Operation.Named(typeof(KQ_AccountCtrl), row.Handler).Any(handler => handler.Takes(3 + row.Bound.Length)));
        Assert.Equal(HandledByLaterFeatures.Order(), unhandled.Select(row => row.Step).Distinct().Order());
    }

    [Fact]
    public void WhatOnlyTheHandlerGetsLiesRightBehindTheValuesOfTheCall()
    {
        using var client = new AccountClient(loaded: false);
        object?[] positions = [.. Enumerable.Range(0, 20).Select(position => $"{position}")];
        Assert.All(StepTable.Rows.Where(row => row is { Sent: null, Bound.Length: > 0 }), row =>
        {
            int count = CallTable.ParametersOf(row.Call).Count;
            int[] unsent = [.. row.BoundValues(client.Account, positions).Select(Convert.ToInt32).Where(position => position >= count)];
            Assert.Equal(Enumerable.Range(count, Math.Max(1, unsent.Length)), unsent);
        });
    }

    [Theory]
    [InlineData(StepRoute.Load, API_FRIEND, "TOKEN=07&btAction=09&btType=b&lAccountNo=5&lFriendNo=c&btFriendType=d&strFriendID=e", "f")]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, "TOKEN=09&strName=b", "9 b c")]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, "TOKEN=07&btPlatform=2&lCharNo=11", "")]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, "TOKEN=07&lAccountNo=5&iLevel=1", "")]
    [InlineData(StepRoute.Update, API_ITEM_SELL, "TOKEN=07&DATA=09", "")]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, "TOKEN=09&iGuildNo=b", "b c d")]
    public void AStepSplitsTheValuesOfItsFeature(StepRoute route, STEP step, string query, string bound)
    {
        using var client = new AccountClient();
        object?[] values = ["09", "b", "c", "d", "e", "f"];
        var row = StepTable.Find(route, step)!;

        Assert.Equal($"{row.Call}.html?{query}", CallTable.Address("", row.Call, row.SentValues(client.Account, values)));
        Assert.Equal(bound, string.Join(' ', row.BoundValues(client.Account, values)));
    }
}
