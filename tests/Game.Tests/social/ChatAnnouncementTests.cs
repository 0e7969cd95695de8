namespace Orvane.Game.Tests;

/// <summary>Tests the notices of the game in the chat, and the preview of the chat on other screens.</summary>
public sealed class ChatAnnouncementTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    private static List<KQ_ChatInfo> ChatLog => KQ_ChattingMGR.a_inst.a_vChatLog;

    public void Dispose() => client.Dispose();

    /// <summary>For the level of an item, the value is its grade times 1000 plus its level.</summary>
    [Theory]
    [InlineData(SHOW_KIND.Grade, 4, null)] // This grade is too low.
    [InlineData(SHOW_KIND.Grade, 7, 6)]
    [InlineData(SHOW_KIND.Level, 5002, null)] // Both rows need a higher level than 2.
    [InlineData(SHOW_KIND.Level, 5004, 5003)]
    [InlineData(SHOW_KIND.Level, 6009, 5003)] // The item has reached both rows.
    public void An_item_is_announced_with_the_highest_value_that_it_has_reached(
        SHOW_KIND kind,
        int value,
        int? expectedValue
    )
    {
        KQ_ShowoffData.ClearShowOffData();
        // Items are announced at level 9 of grade 4, at level 3 of grade 5, and at the grades 5 and 6.
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Level, 4009, 5003);
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Grade, 6, 5);

        Assert.Equal(expectedValue, KQ_ShowoffData.Find(SHOW_TYPE.Item, kind, value)?.a_iValue);
    }

    [Fact]
    public void The_level_of_a_hero_is_announced_only_at_exactly_the_defined_values()
    {
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Char, SHOW_KIND.Level, 10);

        Assert.NotNull(KQ_ShowoffData.Find(SHOW_TYPE.Char, SHOW_KIND.Level, 10));
        Assert.Null(KQ_ShowoffData.Find(SHOW_TYPE.Char, SHOW_KIND.Level, 11));
    }

    /// <summary>The second text needs more values, and the third one is no text key.</summary>
    [Theory]
    [InlineData("text_key_showoff_level_10", "Ada the Saber has reached level 10!")]
    [InlineData("text_key_showoff_item_level", null)]
    [InlineData("Free gold {0}", null)]
    public void An_announcement_of_another_player_appears_only_if_it_is_a_text_of_the_game_and_fits_its_values(
        string textKey,
        string? expectedLine
    )
    {
        Localization.Language = "English";
        const int saber = 2;

        KQ_ResMGR.a_inst.a_vNetworkCtrl.OnCS_SHOWOFF(
            null,
            new CS_SHOWOFF
            {
                strName = "Ada",
                eShowType = SHOW_TYPE.Char,
                strShowKey = textKey,
                iValue1 = saber,
            }
        );

        Assert.Equal(expectedLine, ChatLog.SingleOrDefault()?.a_strMSG);
    }

    /// <summary>In a war, guilds try to destroy the core of another guild.</summary>
    [Fact]
    public void Guild_events_appear_in_the_guild_chat_if_there_is_a_text_for_them()
    {
        const int destroyed = 0;
        const int unknownEvent = 2;

        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, destroyed, "[Vow]");
        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, unknownEvent, "");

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

    [Fact]
    public void The_chat_preview_shows_notices_about_a_battle_only_to_players_who_have_unlocked_it()
    {
        var preview = AddPreview();

        // The player has unlocked neither the free fight nor the trial.
        AnnounceFreeFight(KQ_FreeFightStatusType.start);
        AnnounceBossOfTrial();
        Assert.False(preview.m_vLines!.Active);

        // Now the free fight is unlocked, but not the trial.
        UnlockFreeFight();
        ChatLog.ForEach(preview.Receive_CHAT);
        // The preview has three lines, and two of them stay empty.
        Assert.Equal([ColourTags.Strip(ChatLog[0].a_strMSG), "", ""], LinesOf(preview));
    }

    [Fact]
    public void The_chat_preview_shows_only_the_latest_notice_about_the_same_battle()
    {
        var preview = AddPreview();
        UnlockFreeFight();

        AnnounceFreeFight(KQ_FreeFightStatusType.ready);
        AnnounceFreeFight(KQ_FreeFightStatusType.start);

        // The chat itself keeps both notices. The preview has three lines, and two of them stay empty.
        Assert.Equal(2, ChatLog.Count);
        Assert.Equal([ColourTags.Strip(ChatLog[1].a_strMSG), "", ""], LinesOf(preview));
    }

    [Fact]
    public void On_a_new_screen_the_chat_preview_shows_no_battle_notice_that_is_two_minutes_old()
    {
        UnlockFreeFight();
        AnnounceFreeFight(KQ_FreeFightStatusType.start);
        KQ_ChatCtrl.SystemNotice("Come to the raid");
        ChatLog.ForEach(line => line.a_vWriteTime -= TimeSpan.FromMinutes(2));

        // Other notices of that age are still shown.
        var preview = AddPreview();

        // The preview hides its lines only if no new one comes for eight seconds.
        preview.m_fLinesStay = 8;
        ChatLog.ForEach(preview.Receive_CHAT);

        Assert.Equal(["Come to the raid", "", ""], LinesOf(preview));
    }

    private static void DefineAnnouncements(SHOW_TYPE type, SHOW_KIND kind, params int[] values)
    {
        foreach (int value in values)
        {
            var row = TestTables.Make<KQ_ShowoffData>($"btType={(int)type} btKind={(int)kind} iValue={value}");
            KQ_ShowoffData.Add(row);
        }
    }

    private static KQ_ChatPreViewCtrl AddPreview() =>
        Screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", null)!;

    private static IEnumerable<string> LinesOf(KQ_ChatPreViewCtrl preview) =>
        preview.m_vChatMsg.Select(line => line.PlainText);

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
