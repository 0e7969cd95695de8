namespace Orvane.Game.Tests;

public sealed class TerritoryClientTests
{
    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static IEnumerable<string> Said =>
        KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => ColourTags.Strip(line.a_strMSG));

    [Fact]
    public void Territory_standings_load_but_the_callback_is_not_called_while_none_is_open()
    {
        using var client = new AccountClient();
        KQ_GuildTerritoryMapData.Find(3)!.a_vOccupyDATA = new() { a_strGuildName = "Former" };
        client.Plan(
            KQ_API.kq_guild_load_territoryinfo,
            AccountClient.Reply(
                "Territory=1, GuildName=Dawn; Territory=2, GuildNo=4; Territory=9, GuildName=Nowhere",
                "Territory=1, Point=900, Rank=1, UpperPoint=0; Territory=2, Point=1000, Rank=4, UpperPoint=1250",
                "iSecond=60",
                "Territory=1, Enable=0"
            )
        );
        client.Run(client.Account.DoAPI_GUILD_LOAD_TERRITORYINFO(client.Completion, 0));
        Assert.Equal(
            [("Dawn", -1, -1), (null, 3, 250), (null, -1, -1)],
            KQ_GuildChartDataMgr
                .m_vGuildTerritoryMapDATA.Take(3)
                .Select(land => (land.Holder?.a_strGuildName, land.a_iUpperPosition, land.a_lUpperTerritoryPoint))
        );
        Assert.Equal((0, 60), (client.Completions, client.Account.a_iTerritoryWeeklyTime));
    }

    [Fact]
    public void A_territory_battle_unknown_to_the_service_can_still_be_left()
    {
        using var client = new AccountClient();
        client.Plan(KQ_API.kq_guild_territory_result, AccountClient.Reply("Result=-102"));
        client.Run(client.Account.DoAPI_GUILD_TERRITORY_RESULT(StageIds.Territory, 300, client.Completion));
        client.Answer("text_key_ui_warning_need_key", "text_key_ui_ok");
        Assert.Equal(0, client.Completions);

        client.Plan(KQ_API.kq_guild_territory_result, AccountClient.Reply($"Result={KQ_AccountCtrl.NoTerritoryRun}"));
        client.Run(client.Account.DoAPI_GUILD_TERRITORY_RESULT(StageIds.Territory, 300, client.Completion));
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void The_plunder_is_announced_once_and_invalid_weekly_rewards_are_skipped()
    {
        using var client = new AccountClient();
        var chat = Network.GetHost(GROUP_TYPE.CHAT_CHANNEL);
        Network.OnCS_TERRITORY_ACK(null, new() { btBattle = 2 });
        Assert.Equal(KQ_GuildWarState.Territory, KQ_AccountCtrl.a_eWarState);
        Network.OnCS_TERRITORY_ACK(chat, new() { btBattle = 2 });
        Network.OnCS_TERRITORY_ACK(chat, new() { btBattle = 2 });
        Network.OnCS_TERRITORY_REWARD_ACK(null, new() { lstTerritory = [9, 1], lstRank = [1, 0] });
        Assert.Equal((2, false), (Said.Count(), KQ_MailMGR.a_inst.a_bNewMail));

        Network.OnCS_TERRITORY_REWARD_ACK(null, new() { lstTerritory = [2, 3, 4, 5], lstRank = [1, 10, 11] });
        Assert.Collection(
            Said.Skip(3),
            line => Assert.StartsWith("Your guild now holds", line),
            line => Assert.Contains(" 200 fame", line),
            line => Assert.Contains(" 20 fame", line),
            line => Assert.Contains(" 10 fame", line)
        );
        Assert.True(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void The_territory_exit_ends_the_run_and_returns_to_the_battle_tab()
    {
        using var game = new StageClient(KQ_StageType.territory);
        game.Panel.PopupGamePause();
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        game.Stage.a_vResultUI!.OnTerritoryOrPlunderExit(null);
        Assert.Equal(0, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);
        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
        Assert.True(KQ_ResMGR.a_inst.a_bIsSwitching);
    }
}
