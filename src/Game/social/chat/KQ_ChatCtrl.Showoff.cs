using System.Globalization;

namespace Orvane.Game;

// Announces what players have achieved. The announcement is sent as a text key with values, so that all players read it
// in their own language.
public partial class KQ_ChatCtrl
{
    // Names of the classes. The index is a KQ_ClassType.
    private static readonly string[] m_vClassKEYs = ["", "text_key_berserker", "text_key_assassin", "text_key_warlock"];

    /// <summary>
    /// Announces in the chat what the player has achieved, if the table of announcements has a row for it.
    /// </summary>
    /// <param name="iValue">The new level or grade, or the kind of the resource.</param>
    /// <param name="vTarget">
    /// The item, the text key of the stage, the amount of the resource, or the name of the attacked guild or team.
    /// </param>
    public static void CheckShowoff(
        SHOW_TYPE eType,
        SHOW_KIND eKind,
        SHOW_ACTION_TYPE eAction,
        int iValue,
        object? vTarget
    )
    {
        // Rows about resources depend on where the player got them, all others on the value.
        var vRow = KQ_ShowoffData.Find(eType, eKind, eType == SHOW_TYPE.Resource ? (int)eAction : iValue);
        if (vRow == null)
            return;

        if (eType == SHOW_TYPE.Item && vTarget is not KQ_GearItem)
            return;

        var (iValue1, iValue2, strValue1) = ShowoffValues(eType, eKind, iValue, vTarget);
        var bHasGuildChat = HostOf(GROUP_TYPE.CHAT_GUILD) is { a_bReady: true };
        SendShowoff(
            vRow.a_eGroup,
            eType,
            Account.a_lSerialNO,
            Account.a_strNickName,
            vRow.a_strTextKey,
            (byte)eAction,
            iValue1,
            iValue2,
            strValue1 ?? "",
            strValue2: "",
            btGuild: bHasGuildChat ? vRow.a_btNotifyToGuild : (byte)0,
            eKind
        );
    }

    /// <summary>
    /// Returns the values of an announcement. <see cref="DescribeShowoff"/> reads them in the clients of other players.
    /// </summary>
    private static (int Value1, int Value2, string? Text) ShowoffValues(
        SHOW_TYPE eType,
        SHOW_KIND eKind,
        int iValue,
        object? vTarget
    ) =>
        (eType, eKind, vTarget) switch
        {
            (SHOW_TYPE.Char, SHOW_KIND.MMO, _) => (iValue, 0, vTarget?.ToString()),
            (SHOW_TYPE.Char, SHOW_KIND.Level, _) => ((int)OwnClass(), 0, ""),
            (SHOW_TYPE.Item, _, KQ_GearItem vItem) => ((int)vItem.a_eGrade, iValue, vItem.a_vItemData?.a_strNameKey),
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help, _) => (0, 0, vTarget as string),
            (SHOW_TYPE.Resource, SHOW_KIND.Level, _) => (
                iValue,
                Convert.ToInt32(vTarget, CultureInfo.InvariantCulture),
                ""
            ),
            _ => (0, 0, ""),
        };

    /// <summary>Sends an announcement to the service, which passes it on to the players who should read it.</summary>
    public static void SendShowoff(
        GROUP_TYPE eGroup,
        SHOW_TYPE eShowType,
        long lUserID,
        string strName,
        string strShowKey,
        byte btAction,
        int iValue1,
        int iValue2,
        string strValue1,
        string strValue2,
        byte btGuild,
        SHOW_KIND eKind
    )
    {
        // In a stage without other players, there is no session and nobody to read the announcement.
        if (SessionFor(eGroup, btGuild) is not { } vSession)
            return;

        new CS_SHOWOFF
        {
            lUserID = lUserID,
            strName = strName,
            eType = eGroup,
            eShowType = eShowType,
            btShowKind = (byte)eKind,
            btGuild = btGuild,
            strShowKey = strShowKey,
            btAction = btAction,
            iValue1 = iValue1,
            iValue2 = iValue2,
            strValue1 = strValue1,
            strValue2 = strValue2,
        }.Send(vSession);
    }

    /// <summary>Returns the text of a received announcement in the player's language.</summary>
    /// <returns>
    /// An empty line for an unknown kind of announcement. Null, so that the chat shows no line at all, if the text key
    /// is unknown, or if its text needs more values than the announcement has.
    /// </returns>
    public static string? DescribeShowoff(CS_SHOWOFF vMSG)
    {
        var strFormat = FormatOfShowoff(vMSG);
        if (strFormat == "")
            return null;

        var vValues = TextValuesOf(vMSG);
        if (vValues == null)
            return "";

        try
        {
            return string.Format(CultureInfo.InvariantCulture, strFormat, vValues);
        }
        catch (FormatException)
        {
            return null;
        }
    }

    /// <summary>Returns the text of an announcement with placeholders, or "" if its key is unknown.</summary>
    private static string FormatOfShowoff(CS_SHOWOFF vMSG)
    {
        var strFormat = TextOf(vMSG.strShowKey);
        var bIsNewItem = vMSG.eShowType == SHOW_TYPE.Item && (SHOW_KIND)vMSG.btShowKind == SHOW_KIND.Grade;
        if (strFormat == "" || !bIsNewItem)
            return strFormat;

        // New items have a text for each way to get them.
        var strItemKEY = NewItemKey((SHOW_ACTION_TYPE)vMSG.btAction, (KQ_ItemGradeType)vMSG.iValue1);
        return strItemKEY == null ? strFormat : TextOf(strItemKEY);
    }

    /// <summary>
    /// Returns the values that are put into the text of an announcement, or null if it is of no known kind.
    /// </summary>
    private static object[]? TextValuesOf(CS_SHOWOFF vMSG)
    {
        var eKind = (SHOW_KIND)vMSG.btShowKind;
        var strPlayer = ColourTags.Escape(vMSG.strName);
        return vMSG.eShowType switch
        {
            SHOW_TYPE.Char => HeroValues(vMSG, eKind, strPlayer),
            SHOW_TYPE.Item => ItemValues(vMSG, eKind, strPlayer),
            SHOW_TYPE.Resource => ResourceValues(vMSG, eKind, strPlayer),
            SHOW_TYPE.Guild when eKind == SHOW_KIND.Guild_Help => [strPlayer, ColourTags.Escape(vMSG.strValue1)],
            _ => null,
        };
    }

    /// <summary>
    /// Returns the values for the new level of a hero, or for their kills in a shared stage (<c>MMO</c>).
    /// </summary>
    private static object[]? HeroValues(CS_SHOWOFF vMSG, SHOW_KIND eKind, string strPlayer)
    {
        if (eKind == SHOW_KIND.Level)
        {
            // Each level that is announced has a text of its own, which names the level.
            var iClass = vMSG.iValue1;
            return [strPlayer, TextOf(m_vClassKEYs.ElementAtOrDefault(iClass))];
        }

        if (eKind != SHOW_KIND.MMO)
            return null;

        // Players in the same room know the name of the stage.
        var iKills = vMSG.iValue1;
        var strStage = TextOf(vMSG.strValue1);
        return vMSG.eType == GROUP_TYPE.GAME_ROOM ? [iKills, strPlayer] : [iKills, strPlayer, strStage];
    }

    /// <summary>
    /// Returns the values for an item that has reached a new level (<c>Level</c>), that a player has got (<c>Grade</c>,
    /// or <c>MMO</c> in a shared stage), or that was reinforced.
    /// </summary>
    private static object[]? ItemValues(CS_SHOWOFF vMSG, SHOW_KIND eKind, string strPlayer)
    {
        var strItem = TextOf(vMSG.strValue1);
        return eKind switch
        {
            // Here, iValue2 also contains the grade, so LevelOf takes only the level out of it.
            SHOW_KIND.Level => [strPlayer, Grade(), strItem, KQ_ShowoffData.LevelOf(vMSG.iValue2)],
            SHOW_KIND.Grade or SHOW_KIND.MMO => [strPlayer, Grade(), strItem],
            SHOW_KIND.Reinforce_level => [strPlayer, strItem, vMSG.iValue2],
            _ => null,
        };

        string Grade()
        {
            var eGrade = (KQ_ItemGradeType)vMSG.iValue1;
            return $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{TextOf(KQ_ItemCtrl.GetGradeName(eGrade))}[-]";
        }
    }

    /// <summary>Returns the values for a resource that a player has got.</summary>
    private static object[]? ResourceValues(CS_SHOWOFF vMSG, SHOW_KIND eKind, string strPlayer)
    {
        var strResource = TextOf(KQ_ResourceData.GetNameKeyData((KQ_ResourceType)vMSG.iValue1));
        var iAmount = vMSG.iValue2;
        var strMode = TextOf(ModeKeyOf((SHOW_ACTION_TYPE)vMSG.btAction));
        return eKind switch
        {
            SHOW_KIND.MMO => [strPlayer, strMode, strResource, iAmount],
            SHOW_KIND.Level => [strPlayer, strResource, iAmount],
            _ => null,
        };
    }

    /// <summary>
    /// Returns the text for a text key, or an empty text if there is none. An unknown key must not become the text
    /// itself: another player could then write anything in the colours of the game's own notices.
    /// </summary>
    private static string TextOf(string? strKEY) => Localization.Has(strKEY) ? Localization.Get(strKEY) : "";

    /// <summary>Returns the base class of the player's hero.</summary>
    private static KQ_ClassType OwnClass()
    {
        var vHero = Account.GetCharacterDB();
        KQ_ClassType[] vBaseClasses = [KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade];
        return vBaseClasses.FirstOrDefault(IsOfClass);

        bool IsOfClass(KQ_ClassType eClass)
        {
            var vRow = KQ_ClassData.GetClassData(eClass);
            return vRow != null && vHero?.CheckClassCode(vRow.a_iClassCode) == true;
        }
    }

    /// <summary>Returns the name of the mode in which a player has got a resource.</summary>
    private static string? ModeKeyOf(SHOW_ACTION_TYPE eAction) =>
        eAction switch
        {
            SHOW_ACTION_TYPE.Conquest => "text_key_ui_playlist_trialofvalor",
            SHOW_ACTION_TYPE.BattleField => "text_key_ui_playlist_battlefield",
            _ => null,
        };

    /// <summary>
    /// Returns the text key for how a player has got an item. The two highest grades have texts of their own.
    /// </summary>
    private static string? NewItemKey(SHOW_ACTION_TYPE eAction, KQ_ItemGradeType eGrade) =>
        (eAction, eGrade) switch
        {
            (SHOW_ACTION_TYPE.Pick, KQ_ItemGradeType.imperishability) =>
                "text_key_ui_chat_showoff_item_pick_imperishability",
            (SHOW_ACTION_TYPE.Pick, KQ_ItemGradeType.mythology) => "text_key_ui_chat_showoff_item_pick_mythology",
            (SHOW_ACTION_TYPE.Pick, _) => "text_key_ui_chat_showoff_item_pick",
            (SHOW_ACTION_TYPE.Mix, _) => "text_key_ui_chat_showoff_item_mix",
            (SHOW_ACTION_TYPE.Advancement, _) => "text_key_ui_chat_showoff_item_advancement",
            (SHOW_ACTION_TYPE.Achieve, _) => "text_key_ui_chat_showoff_item_achieve",
            (SHOW_ACTION_TYPE.Raid, _) => "text_key_ui_chat_showoff_item_raid",
            (SHOW_ACTION_TYPE.Kaya, _) => "text_key_ui_chat_showoff_item_kaya",
            (SHOW_ACTION_TYPE.MysteryBox, KQ_ItemGradeType.imperishability) =>
                "text_key_ui_chat_showoff_item_mysterybox_imperishability",
            (SHOW_ACTION_TYPE.MysteryBox, KQ_ItemGradeType.mythology) =>
                "text_key_ui_chat_showoff_item_mysterybox_mythology",
            (SHOW_ACTION_TYPE.MysteryBox, _) => "text_key_ui_chat_showoff_item_mysterybox",
            (SHOW_ACTION_TYPE.Territory, _) => "text_key_ui_chat_showoff_item_territory",
            (SHOW_ACTION_TYPE.Plunder, _) => "text_key_ui_chat_showoff_item_plunder",
            _ => null,
        };
}
