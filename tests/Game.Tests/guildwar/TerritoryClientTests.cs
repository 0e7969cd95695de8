namespace Orvane.Game.Tests;

/// <summary>Tests the territory war of the guilds as the client sees it.</summary>
public sealed class TerritoryClientTests
{
    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    /// <summary>The lines of the chat without their colours.</summary>
    private static IEnumerable<string> ChatLines =>
        KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => ColourTags.Strip(line.a_strMSG));

    [Fact]
    public void The_list_of_territories_contains_their_owners_and_the_way_to_the_next_higher_rank()
    {
        const int none = -1;
        using var client = new AccountClient();
        KQ_GuildTerritoryMapData.Find(3)!.a_vOccupyDATA = new() { a_strGuildName = "Former owner" };
        const string owners =
            "Territory=1, GuildName=Dawn; Territory=2, GuildNo=4; Territory=9, GuildName=Of unknown territory";
        const string ownRanks =
            "Territory=1, Point=900, Rank=1, UpperPoint=0; Territory=2, Point=1000, Rank=4, UpperPoint=1250";
        client.Plan(
            KQ_API.kq_guild_load_territoryinfo,
            AccountClient.Reply(owners, ownRanks, "iSecond=60", "Territory=1, Enable=0")
        );

        client.Run(client.Account.DoAPI_GUILD_LOAD_TERRITORYINFO(client.Completion, btType: 0));

        // The player's guild has the first rank here, so there is no higher one.
        var first = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA[0];
        Assert.Equal("Dawn", first.Holder?.a_strGuildName);
        Assert.Equal(none, first.a_iUpperPosition);
        Assert.Equal(none, first.a_lUpperTerritoryPoint);

        // The reply contains no name for the owner of this territory. The next higher guild has the third rank.
        var second = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA[1];
        Assert.Null(second.Holder?.a_strGuildName);
        Assert.Equal(3, second.a_iUpperPosition);
        Assert.Equal(1250 - 1000, second.a_lUpperTerritoryPoint);

        // The reply does not mention this territory, so its former owner has lost it.
        var third = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA[2];
        Assert.Null(third.Holder);
        Assert.Equal(none, third.a_iUpperPosition);

        Assert.Equal(60, client.Account.a_iTerritoryWeeklyTime);

        // No territory is open now, so the screen that was waiting for one is not told.
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void A_player_whose_territory_result_is_refused_is_told_why()
    {
        const string needsKey = "Result=-102";
        using var client = new AccountClient();
        client.Plan(KQ_API.kq_guild_territory_result, AccountClient.Reply(needsKey));

        client.Run(
            client.Account.DoAPI_GUILD_TERRITORY_RESULT(StageIds.Territory, lTerritoryPoint: 300, client.Completion)
        );

        client.Answer("text_key_ui_warning_need_key", "text_key_ui_ok");

        // The screen that waits for the result is not told that the call has succeeded.
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void A_territory_battle_unknown_to_the_service_can_still_be_left()
    {
        using var client = new AccountClient();
        client.Plan(KQ_API.kq_guild_territory_result, AccountClient.Reply($"Result={KQ_AccountCtrl.NoTerritoryRun}"));

        client.Run(
            client.Account.DoAPI_GUILD_TERRITORY_RESULT(StageIds.Territory, lTerritoryPoint: 300, client.Completion)
        );

        // The stage waits for this call to end before the player can leave.
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void The_beginning_of_the_plunder_is_announced_once()
    {
        using var client = new AccountClient();
        var plunderIsOpen = new CS_TERRITORY_ACK { btBattle = (byte)KQ_GuildWarState.Plunder };
        var chat = Network.GetHost(GROUP_TYPE.CHAT_CHANNEL);

        // A message of an old connection does not count.
        Network.OnCS_TERRITORY_ACK(null, plunderIsOpen);
        Assert.Equal(KQ_GuildWarState.Territory, KQ_AccountCtrl.a_eWarState);
        Assert.Empty(ChatLines);

        // The server sends the same message twice.
        Network.OnCS_TERRITORY_ACK(chat, plunderIsOpen);
        Network.OnCS_TERRITORY_ACK(chat, plunderIsOpen);
        Assert.Equal(KQ_GuildWarState.Plunder, KQ_AccountCtrl.a_eWarState);
        Assert.Equal([Localization.Get("text_key_ui_change_war_state_plunder")], ChatLines);
    }

    [Fact]
    public void The_chat_reports_the_weekly_territory_rewards_of_the_guild()
    {
        using var client = new AccountClient();

        // The guild has the ranks 1, 10 and 11 in three territories. The fourth one has no rank in this message, so it
        // is ignored.
        Network.OnCS_TERRITORY_REWARD_ACK(null, new() { lstTerritory = [2, 3, 4, 5], lstRank = [1, 10, 11] });

        Assert.Collection(
            ChatLines,
            heading => Assert.Equal("This week's Territory War is over.", heading),
            newOwner => Assert.StartsWith("Your guild now holds", newOwner),
            firstRank => Assert.Contains(" 200 fame", firstRank),
            tenthRank => Assert.Contains(" 20 fame", tenthRank),
            eleventhRank => Assert.Contains(" 10 fame", eleventhRank)
        );

        // The rewards come by mail.
        Assert.True(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void Rewards_for_an_unknown_territory_or_without_a_rank_are_ignored()
    {
        const int unknownTerritory = 9;
        const int noRank = 0;
        using var client = new AccountClient();

        Network.OnCS_TERRITORY_REWARD_ACK(null, new() { lstTerritory = [unknownTerritory, 1], lstRank = [1, noRank] });

        // Only the heading appears, without any reward.
        Assert.Equal(["This week's Territory War is over."], ChatLines);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void Leaving_a_territory_ends_the_run_and_returns_to_the_battles_of_the_guild()
    {
        using var game = new StageClient(KQ_StageType.territory);
        game.Panel.PopupGamePause();
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());
        KQ_GameMGR.a_bConsecutivelyFlag = true;

        game.Stage.a_vResultUI!.OnTerritoryOrPlunderExit(vSceneLoader: null);

        // No stage is running any more, and repeated runs have ended.
        Assert.Equal(0, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);

        // The next scene is loading, which will show the battles of the guild.
        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
        Assert.True(KQ_ResMGR.a_inst.a_bIsSwitching);
    }
}
