namespace Orvane.Game.Tests;

/// <summary>Tests the notices of the game in the chat, and the preview of the chat on other screens.</summary>
public sealed class ChatAnnouncementTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    private static List<KQ_ChatInfo> ChatLog => KQ_ChattingMGR.a_inst.a_vChatLog;

    public void Dispose() => client.Dispose();

    [Fact]
    public void An_item_gets_the_announcement_for_the_highest_grade_that_it_has_reached()
    {
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Grade, 6, 5);

        // Announcements about levels do not count for a grade.
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Level, 4);

        // Grade 4 is too low for both announcements. Grade 7 is high enough for both.
        Assert.Null(FindAnnouncedValue(SHOW_KIND.Grade, 4));
        Assert.Equal(6, FindAnnouncedValue(SHOW_KIND.Grade, 7));
    }

    /// <summary>The table contains the grade and the level of an item as one number.</summary>
    [Fact]
    public void The_level_of_an_item_is_announced_if_both_grade_and_level_are_high_enough()
    {
        const int grade4Level9 = 4009;
        const int grade5Level3 = 5003;
        KQ_ShowoffData.ClearShowOffData();
        DefineAnnouncements(SHOW_TYPE.Item, SHOW_KIND.Level, grade4Level9, grade5Level3);

        // Level 2 is too low for both announcements, and level 4 for the first one.
        Assert.Null(FindAnnouncement(grade: 5, level: 2));
        Assert.Equal(grade5Level3, FindAnnouncement(grade: 5, level: 4));

        // This item has reached both. The one for the higher grade is used.
        Assert.Equal(grade5Level3, FindAnnouncement(grade: 6, level: 9));

        static int? FindAnnouncement(int grade, int level) => FindAnnouncedValue(SHOW_KIND.Level, 1000 * grade + level);
    }

    [Fact]
    public void A_new_level_of_a_hero_is_announced_only_if_there_is_an_announcement_for_exactly_this_level()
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

        // Ada's hero has the class "Saber".
        ReceiveAnnouncementAbout("Ada", "text_key_showoff_level_10");

        Assert.Equal("Ada the Saber has reached level 10!", Assert.Single(ChatLog).a_strMSG);
    }

    /// <summary>The text key comes from the game of another player, who could have manipulated it.</summary>
    [Theory]
    [InlineData("Free gold {0}")] // This is no key.
    [InlineData("text_key_showoff_item_level")] // This text needs more values than the announcement contains.
    public void An_announcement_without_a_suitable_text_of_the_game_is_ignored(string textKey)
    {
        ReceiveAnnouncementAbout("Ada", textKey);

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

    /// <summary>In a plunder, guilds attack each other. A button beside the chat preview leads there.</summary>
    [Fact]
    public void A_call_for_help_from_the_guild_highlights_the_button_for_plunders()
    {
        var preview = AddPreview();

        // A member of the guild calls for help in a plunder.
        Screen.OnCC_CHAT(new CC_CHAT { m_eShowType = SHOW_TYPE.Guild, m_eShowKind = SHOW_KIND.Guild_Help });
        client.Step();

        Assert.True(preview.m_vPlunderOBJOutline!.Active);
    }

    /// <summary>
    /// The preview shows the latest lines of the chat on other screens. Announcements scroll over the screen instead.
    /// </summary>
    [Fact]
    public void The_chat_preview_shows_the_latest_three_lines_except_announcements()
    {
        var preview = AddPreview();

        foreach (string text in (ReadOnlySpan<string>)["one", "two", "three", "four"])
            KQ_ChatCtrl.SystemNotice(text);
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.Announce, "Maintenance"));

        Assert.Equal(["four", "three", "two"], preview.m_vChatMsg.Select(line => line.PlainText));
    }

    /// <summary>Old lines would cover the fight.</summary>
    [Fact]
    public void In_a_fight_the_chat_preview_disappears_ten_seconds_after_the_last_line()
    {
        var panel = client.CreateFromLayout("""<ui><use template="Prefabs/UI/InGame/in_game_panel" /></ui>""");
        var preview = panel.Find<KQ_ChatPreViewCtrl>()!;
        var line = KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.None, "Hello");
        KQ_ChattingMGR.a_inst.AddChatLog(line);
        preview.Receive_CHAT(line);

        // The next line comes before the first one has disappeared.
        client.Wait(8);
        preview.Receive_CHAT(line);
        client.Wait(8);
        Assert.True(preview.m_vLines!.Active);

        client.Wait(4);
        Assert.False(preview.m_vLines.Active);

        preview.Receive_CHAT(line);
        Assert.True(preview.m_vLines.Active);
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
    private static void ReceiveAnnouncementAbout(string player, string textKey)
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
        Screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", vParent: null)!;
}
