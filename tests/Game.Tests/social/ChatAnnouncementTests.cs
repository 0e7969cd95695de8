namespace Orvane.Game.Tests;

/// <summary>Tests the notices of the game in the chat, and the preview of the chat on other screens.</summary>
public sealed class ChatAnnouncementTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    private static List<KQ_ChatInfo> ChatLog => KQ_ChattingMGR.a_inst.a_vChatLog;

    public void Dispose() => client.Dispose();

    [Fact]
    public void An_item_is_announced_with_the_highest_grade_of_the_table_that_it_has_reached()
    {
        // The table contains the grades 5 and 6.
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Grade, 6, 5);

        Assert.Null(FindAnnouncedValue(SHOW_KIND.Grade, 4));
        Assert.Equal(6, FindAnnouncedValue(SHOW_KIND.Grade, 7));
    }

    /// <summary>Grade and level of an item are one number here: 5003 stands for level 3 of grade 5.</summary>
    [Fact]
    public void The_level_of_an_item_is_announced_if_both_grade_and_level_are_high_enough()
    {
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Level, 4009, 5003);

        // Level 2 is not high enough for any row.
        Assert.Null(FindAnnouncedValue(SHOW_KIND.Level, 5002));
        Assert.Equal(5003, FindAnnouncedValue(SHOW_KIND.Level, 5004));

        // Level 9 of grade 6 is high enough for both rows. The higher one counts.
        Assert.Equal(5003, FindAnnouncedValue(SHOW_KIND.Level, 6009));
    }

    [Fact]
    public void The_level_of_a_hero_is_announced_only_at_exactly_the_defined_values()
    {
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Char, SHOW_KIND.Level, 10);

        Assert.NotNull(KQ_ShowoffData.Find(SHOW_TYPE.Char, SHOW_KIND.Level, 10));
        Assert.Null(KQ_ShowoffData.Find(SHOW_TYPE.Char, SHOW_KIND.Level, 11));
    }

    [Fact]
    public void The_chat_announces_when_another_player_has_reached_a_certain_level()
    {
        Localization.Language = "English";

        ReceiveAnnouncementOfSaber("Ada", "text_key_showoff_level_10");

        Assert.Equal("Ada the Saber has reached level 10!", Assert.Single(ChatLog).a_strMSG);
    }

    /// <summary>The key of the text comes from the game of another player, who could have changed it.</summary>
    [Theory]
    [InlineData("Free gold {0}")] // This is no key.
    [InlineData("text_key_showoff_item_level")] // This text needs more values than the announcement contains.
    public void An_announcement_without_a_suitable_text_of_the_game_is_ignored(string textKey)
    {
        ReceiveAnnouncementOfSaber("Ada", textKey);

        Assert.Empty(ChatLog);
    }

    /// <summary>In a war, guilds try to destroy the core of another guild.</summary>
    [Fact]
    public void Guild_events_appear_in_the_guild_chat_if_there_is_a_text_for_them()
    {
        const int destroyed = 0;
        const int eventWithoutText = 2;

        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, eventWithoutText, "");
        Assert.Empty(ChatLog);

        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, destroyed, "[Vow]");
        var line = Assert.Single(ChatLog);
        Assert.Equal(GROUP_TYPE.CHAT_GUILD, line.a_eType);
        Assert.Equal("[Vow]'s core has been destroyed.", ColourTags.Strip(line.a_strMSG));
    }

    [Fact]
    public void A_call_for_help_from_the_guild_highlights_the_button_for_plunders()
    {
        var preview = AddPreview();

        // A member of the guild calls for help in a plunder.
        Screen.OnCC_CHAT(new CC_CHAT { m_eShowType = SHOW_TYPE.Guild, m_eShowKind = SHOW_KIND.Guild_Help });
        client.Step();

        Assert.True(preview.m_vPlunderOBJOutline!.Active);
    }

    /// <summary>The preview shows the latest lines of the chat on other screens.</summary>
    [Fact]
    public void The_chat_preview_shows_notices_about_a_battle_only_to_players_who_have_unlocked_it()
    {
        var preview = AddPreview();

        // The player has unlocked neither the free fight nor the trial.
        AnnounceFreeFight(KQ_FreeFightStatusType.start);
        AnnounceBossOfTrial();
        Assert.False(preview.m_vLines!.Active);

        UnlockFreeFight();
        ChatLog.ForEach(preview.Receive_CHAT);

        string noticeAboutFreeFight = ColourTags.Strip(ChatLog[0].a_strMSG);
        Assert.Equal([noticeAboutFreeFight], LinesOf(preview));
    }

    [Fact]
    public void The_chat_preview_shows_only_the_latest_notice_about_the_same_battle()
    {
        var preview = AddPreview();
        UnlockFreeFight();

        AnnounceFreeFight(KQ_FreeFightStatusType.ready);
        AnnounceFreeFight(KQ_FreeFightStatusType.start);

        // The chat itself keeps both notices.
        Assert.Equal(2, ChatLog.Count);
        string latestNotice = ColourTags.Strip(ChatLog[1].a_strMSG);
        Assert.Equal([latestNotice], LinesOf(preview));
    }

    /// <summary>A notice about a battle says how many minutes are left, so it is soon wrong.</summary>
    [Fact]
    public void The_chat_preview_leaves_out_notices_about_battles_that_are_two_minutes_old()
    {
        UnlockFreeFight();
        AnnounceFreeFight(KQ_FreeFightStatusType.start);
        KQ_ChatCtrl.SystemNotice("Come to the raid");
        ChatLog.ForEach(line => line.a_vWriteTime -= TimeSpan.FromMinutes(2));

        // The player opens a screen with an empty preview, which gets both notices.
        var preview = AddPreview();
        ChatLog.ForEach(preview.Receive_CHAT);

        Assert.Equal(["Come to the raid"], LinesOf(preview));
    }

    private static void DefineAnnouncements(SHOW_TYPE type, SHOW_KIND kind, params int[] values)
    {
        foreach (int value in values)
        {
            var row = TestTables.CreateRow<KQ_ShowoffData>($"btType={(int)type} btKind={(int)kind} iValue={value}");
            KQ_ShowoffData.Add(row);
        }
    }

    /// <summary>Returns which value of the table is announced for an item with this value, or null.</summary>
    private static int? FindAnnouncedValue(SHOW_KIND kind, int valueOfItem) =>
        KQ_ShowoffData.Find(SHOW_TYPE.Item, kind, valueOfItem)?.a_iValue;

    /// <summary>Receives an announcement about another player, whose hero has the class "Saber".</summary>
    private static void ReceiveAnnouncementOfSaber(string player, string textKey)
    {
        const int saber = 2;
        KQ_ResMGR.a_inst.a_vNetworkCtrl.OnCS_SHOWOFF(
            null,
            new CS_SHOWOFF
            {
                strName = player,
                eShowType = SHOW_TYPE.Char,
                strShowKey = textKey,
                iValue1 = saber,
            }
        );
    }

    private static KQ_ChatPreViewCtrl AddPreview() =>
        Screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", null)!;

    /// <summary>Returns the lines of the preview without the empty ones at its end.</summary>
    private static IEnumerable<string> LinesOf(KQ_ChatPreViewCtrl preview)
    {
        var lines = preview.m_vChatMsg.Select(line => line.PlainText).ToList();
        return lines.Take(lines.FindLastIndex(line => line != "") + 1);
    }

    private static void AnnounceFreeFight(KQ_FreeFightStatusType status) =>
        Screen.ResetFreeFightState(new CS_MELEESTATUS_ACK { btStatus = (byte)status, iSecond = 180 });

    private static void AnnounceBossOfTrial() =>
        Screen.OnCS_BOSSSPAWN_ACK(
            new CS_BOSSSPAWN_ACK
            {
                btAction = 1,
                iMapID = StageIds.Trial,
                iChannel = 1,
            }
        );

    private void UnlockFreeFight()
    {
        const int stageThatUnlocksIt = 10400;
        Assert.True(
            client.Account.LoadSTAGEs(AccountClient.Table($"Slot Index=0, Stage ID={stageThatUnlocksIt}, Good=1"))
        );
    }
}
