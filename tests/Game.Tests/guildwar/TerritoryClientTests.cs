namespace Orvane.Game.Tests;

/// <summary>Tests the territory war of the guilds as the client sees it.</summary>
public sealed class TerritoryClientTests
{
    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    /// <summary>The lines of the chat without their colours.</summary>
    private static IEnumerable<string> ChatLines =>
        KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => ColourTags.Strip(line.a_strMSG));

    /// <summary>The guild with the highest rank on a territory holds it.</summary>
    [Fact]
    public void A_list_of_territories_replaces_all_former_holders()
    {
        using var client = new AccountClient();
        KQ_GuildTerritoryMapData.Find(3)!.a_vOccupyDATA = new() { a_strGuildName = "Former holder" };

        LoadTerritories(client, holders: "Territory=1, GuildName=Dawn");

        Assert.Equal("Dawn", KQ_GuildTerritoryMapData.Find(1)!.Holder?.a_strGuildName);
        Assert.Null(KQ_GuildTerritoryMapData.Find(3)!.Holder);
    }

    [Fact]
    public void Holders_without_a_name_or_of_an_unknown_territory_are_ignored()
    {
        using var client = new AccountClient();

        LoadTerritories(client, holders: "Territory=2, GuildNo=4; Territory=99, GuildName=Dawn");

        Assert.All(KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA, territory => Assert.Null(territory.Holder));
    }

    [Fact]
    public void A_list_of_territories_says_how_many_points_the_guild_needs_for_the_next_rank()
    {
        using var client = new AccountClient();

        LoadTerritories(client, ownRanks: "Territory=1, Rank=4, Point=1000, UpperPoint=1250");

        var territory = KQ_GuildTerritoryMapData.Find(1)!;
        Assert.Equal(3, territory.a_iUpperPosition);
        Assert.Equal(250, territory.a_lUpperTerritoryPoint);
    }

    [Theory]
    [InlineData("Territory=1, Rank=1, Point=900, UpperPoint=0")]
    [InlineData("")]
    public void A_guild_with_the_first_rank_or_without_a_rank_has_no_next_rank(string ownRanks)
    {
        const int none = -1;
        using var client = new AccountClient();

        LoadTerritories(client, ownRanks: ownRanks);

        var territory = KQ_GuildTerritoryMapData.Find(1)!;
        Assert.Equal(none, territory.a_iUpperPosition);
        Assert.Equal(none, territory.a_lUpperTerritoryPoint);
    }

    [Fact]
    public void A_list_of_territories_contains_the_time_until_the_weekly_rewards()
    {
        using var client = new AccountClient();

        LoadTerritories(client, time: "iSecond=60");

        Assert.Equal(60, client.Account.a_iTerritoryWeeklyTime);
    }

    /// <summary>After loading the territories, the game passes the open ones to a callback.</summary>
    [Fact]
    public void The_callback_for_open_territories_does_not_run_if_all_are_closed()
    {
        using var client = new AccountClient();

        LoadTerritories(client, states: "Territory=1, Enable=0");

        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void A_player_whose_territory_result_is_refused_is_told_why()
    {
        const string needsKey = "Result=-102";
        using var client = new AccountClient();
        client.PlanReply(KQ_API.kq_guild_territory_result, AccountClient.Reply(needsKey));

        client.Run(
            client.Account.DoAPI_GUILD_TERRITORY_RESULT(
                StageIds.Territory,
                lTerritoryPoint: 300,
                client.CountedCallback
            )
        );

        client.WaitForMessageBox("text_key_ui_warning_need_key");

        // The screen that waits for the result is not told that the call has succeeded.
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void After_a_lost_reply_the_player_can_still_leave_a_finished_territory_battle()
    {
        using var client = new AccountClient();

        // The service has already ended this battle, but the reply was lost. Now it knows the battle no longer.
        client.PlanReply(
            KQ_API.kq_guild_territory_result,
            AccountClient.Reply($"Result={KQ_AccountCtrl.NoTerritoryRun}")
        );
        client.Run(
            client.Account.DoAPI_GUILD_TERRITORY_RESULT(
                StageIds.Territory,
                lTerritoryPoint: 300,
                client.CountedCallback
            )
        );

        // The stage waits for this callback before the player can leave.
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void The_chat_announces_the_beginning_of_the_plunder_once()
    {
        using var client = new AccountClient();
        var plunderIsOpen = new CS_TERRITORY_ACK { btBattle = (byte)KQ_GuildWarState.Plunder };
        var server = Network.GetHost(GROUP_TYPE.CHAT_CHANNEL);

        // The server repeats this message during the plunder.
        Network.OnCS_TERRITORY_ACK(server, plunderIsOpen);
        Network.OnCS_TERRITORY_ACK(server, plunderIsOpen);

        Assert.Equal(KQ_GuildWarState.Plunder, KQ_AccountCtrl.a_eWarState);
        Assert.Equal(["Plunder has begun! Attack enemy cores."], ChatLines);
    }

    [Fact]
    public void A_message_about_the_plunder_from_a_closed_connection_is_ignored()
    {
        using var client = new AccountClient();
        var plunderIsOpen = new CS_TERRITORY_ACK { btBattle = (byte)KQ_GuildWarState.Plunder };

        // The message has no host any more, because its connection was closed.
        Network.OnCS_TERRITORY_ACK(vHOST: null, plunderIsOpen);

        Assert.Equal(KQ_GuildWarState.Territory, KQ_AccountCtrl.a_eWarState);
        Assert.Empty(ChatLines);
    }

    /// <summary>
    /// At the end of the week, a guild gets fame for its rank on each territory: 200 for the first rank, 20 for the
    /// tenth, and 10 for all below. The guild with the first rank holds the territory.
    /// </summary>
    [Fact]
    public void The_chat_reports_the_weekly_territory_rewards_of_the_guild()
    {
        using var client = new AccountClient();

        Network.OnCS_TERRITORY_REWARD_ACK(null, new() { lstTerritory = [2, 3, 4], lstRank = [1, 10, 11] });

        Assert.Collection(
            ChatLines,
            heading => Assert.Equal("This week's Territory War is over.", heading),
            heldTerritory => Assert.StartsWith("Your guild now holds", heldTerritory),
            rewardForRank1 => Assert.Contains(" 200 fame", rewardForRank1),
            rewardForRank10 => Assert.Contains(" 20 fame", rewardForRank10),
            rewardForRank11 => Assert.Contains(" 10 fame", rewardForRank11)
        );

        // The rewards come by mail.
        Assert.True(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void Rewards_for_an_unknown_territory_or_without_a_rank_are_ignored()
    {
        const int unknownTerritory = 9;
        const int territoryWithRank0 = 1;
        const int territoryWithoutRank = 2;
        using var client = new AccountClient();

        // Real ranks begin with 1. For the last territory, the message contains no rank at all.
        Network.OnCS_TERRITORY_REWARD_ACK(
            null,
            new() { lstTerritory = [unknownTerritory, territoryWithRank0, territoryWithoutRank], lstRank = [1, 0] }
        );

        // Only the heading appears, without any reward.
        Assert.Equal(["This week's Territory War is over."], ChatLines);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);
    }

    /// <summary>On the battle tab of the guild screen, players choose their next territory.</summary>
    [Fact]
    public void Leaving_a_territory_ends_an_automatic_repeat_and_leads_to_the_battle_tab()
    {
        using var game = new StageClient(KQ_StageType.territory);

        // Open the pause window, which has a button to leave.
        game.Panel.PopupGamePause();
        game.WaitFor(() => game.Stage.a_vResultUI.Exists());

        // Until now, the game would repeat stages automatically.
        KQ_GameMGR.a_bConsecutivelyFlag = true;

        game.Stage.a_vResultUI!.OnTerritoryOrPlunderExit(vSceneLoader: null);

        // No stage is running, and none will follow.
        Assert.Equal(0, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);

        // The guild screen is loading, and will open this tab.
        Assert.True(KQ_ResMGR.a_inst.a_bIsSwitching);
        Assert.Equal(KQ_GuildInnerFrameKind.Battle, KQ_GuildChartDataMgr.m_eShowInnerFrame);
    }

    /// <summary>Loads the list of territories. Each parameter is a table of the reply.</summary>
    /// <param name="holders">The guilds that hold a territory.</param>
    /// <param name="ownRanks">The ranks of the player's guild.</param>
    /// <param name="time">The seconds until the weekly rewards.</param>
    /// <param name="states">Which territories are open.</param>
    private static void LoadTerritories(
        AccountClient client,
        string holders = "",
        string ownRanks = "",
        string time = "",
        string states = ""
    )
    {
        client.PlanReply(KQ_API.kq_guild_load_territoryinfo, AccountClient.Reply(holders, ownRanks, time, states));
        client.Run(client.Account.DoAPI_GUILD_LOAD_TERRITORYINFO(client.CountedCallback, btType: 0));
    }
}
