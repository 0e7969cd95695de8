using System.Globalization;

namespace Orvane.Game;

// Feats travel as a text key and values, so that everybody reads them in his own language.
public partial class KQ_ChatCtrl
{
    private static readonly string[] m_vClassKEYs = ["", "text_key_berserker", "text_key_assassin", "text_key_warlock"];

    /// <summary>Announces a feat in the chat, where the table of announcements has a row for it.</summary>
    /// <param name="vTarget">The item, the stage's name key, the amount of a resource, or the guild's name or the
    /// team's number.</param>
    public static void CheckShowoff(
        SHOW_TYPE eType,
        SHOW_KIND eKind,
        SHOW_ACTION_TYPE eAction,
        int iValue,
        object? vTarget
    )
    {
        if (
            KQ_ShowoffData.Find(eType, eKind, eType == SHOW_TYPE.Resource ? (int)eAction : iValue) is not { } vRow
            || (eType == SHOW_TYPE.Item && vTarget is not KQ_GearItem)
        )
        {
            return;
        }

        var (iValue1, iValue2, strValue1) = (eType, eKind, vTarget) switch
        {
            (SHOW_TYPE.Char, SHOW_KIND.MMO, _) => (iValue, 0, vTarget?.ToString()),
            (SHOW_TYPE.Char, SHOW_KIND.Level, _) => ((int)OwnClass(), 0, ""),
            (SHOW_TYPE.Item, _, KQ_GearItem vItem) => ((int)vItem.a_eGrade, iValue, vItem.a_vItemData?.a_strNameKey),
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help, int iTeam) => (
                iTeam,
                0,
                Localization.Format("text_key_format_team", iTeam)
            ),
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help, _) => (0, 0, vTarget as string),
            (SHOW_TYPE.Resource, SHOW_KIND.Level, _) => (
                iValue,
                Convert.ToInt32(vTarget, CultureInfo.InvariantCulture),
                ""
            ),
            _ => (0, 0, ""),
        };
        var btGuild = HostOf(GROUP_TYPE.CHAT_GUILD) is { a_bReady: true } ? vRow.a_btNotifyToGuild : (byte)0;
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
            "",
            btGuild,
            eKind
        );
    }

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
        // A feat in a stage that has no room is told to nobody there.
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

    /// <summary>
    /// The line for a received feat; none when its key has no text, or a text that asks for more than the record has.
    /// </summary>
    public static string? DescribeShowoff(CS_SHOWOFF vMSG)
    {
        var (eKind, eAction) = ((SHOW_KIND)vMSG.btShowKind, (SHOW_ACTION_TYPE)vMSG.btAction);
        var (strName, strThing) = (ColourTags.Escape(vMSG.strName), TextOf(vMSG.strValue1));
        object[]? vValues = (vMSG.eShowType, eKind) switch
        {
            (SHOW_TYPE.Char, SHOW_KIND.MMO) when vMSG.eType == GROUP_TYPE.GAME_ROOM => [vMSG.iValue1, strName],
            (SHOW_TYPE.Char, SHOW_KIND.MMO) => [vMSG.iValue1, strName, strThing],
            (SHOW_TYPE.Char, SHOW_KIND.Level) => [strName, TextOf(m_vClassKEYs.ElementAtOrDefault(vMSG.iValue1))],
            (SHOW_TYPE.Item, SHOW_KIND.Level) => [strName, Grade(), strThing, vMSG.iValue2 % KQ_ShowoffData.PerGrade],
            (SHOW_TYPE.Item, SHOW_KIND.Grade or SHOW_KIND.MMO) => [strName, Grade(), strThing],
            (SHOW_TYPE.Item, SHOW_KIND.Reinforce_level) => [strName, strThing, vMSG.iValue2],
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help) when vMSG.iValue1 > 0 =>
            [
                strName,
                Localization.Format("text_key_format_team", vMSG.iValue1),
            ],
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help) => [strName, ColourTags.Escape(vMSG.strValue1)],
            (SHOW_TYPE.Resource, SHOW_KIND.MMO) => [strName, TextOf(ModeKeyOf(eAction)), Resource(), vMSG.iValue2],
            (SHOW_TYPE.Resource, SHOW_KIND.Level) => [strName, Resource(), vMSG.iValue2],
            _ => null,
        };
        if (TextOf(vMSG.strShowKey) is not { Length: > 0 } strFormat)
            return null;
        if (
            (vMSG.eShowType, eKind) == (SHOW_TYPE.Item, SHOW_KIND.Grade)
            && KeyOfFind(eAction, (KQ_ItemGradeType)vMSG.iValue1) is { } strKEY
        )
        {
            strFormat = TextOf(strKEY);
        }

        try
        {
            return vValues == null ? "" : string.Format(CultureInfo.InvariantCulture, strFormat, vValues);
        }
        catch (FormatException)
        {
            return null;
        }

        string Resource() => TextOf(KQ_ResourceData.GetNameKeyData((KQ_ResourceType)vMSG.iValue1));

        string Grade() =>
            $"[{KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vMSG.iValue1)}]"
            + $"{TextOf(KQ_ItemCtrl.GetGradeName((KQ_ItemGradeType)vMSG.iValue1))}[-]";
    }

    // A key that the table lacks would be its own text, and so a way to write under the system's colours.
    private static string TextOf(string? strKEY) => Localization.Has(strKEY) ? Localization.Get(strKEY) : "";

    private static KQ_ClassType OwnClass() =>
        new[] { KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade }.FirstOrDefault(eClass =>
            KQ_ClassData.GetClassData(eClass) is { } vRow
            && Account.GetCharacterDB()?.CheckClassCode(vRow.a_iClassCode) == true
        );

    private static string? ModeKeyOf(SHOW_ACTION_TYPE eAction) =>
        eAction switch
        {
            SHOW_ACTION_TYPE.Conquest => "text_key_ui_playlist_trialofvalor",
            SHOW_ACTION_TYPE.BattleField => "text_key_ui_playlist_battlefield",
            _ => null,
        };

    private static string? KeyOfFind(SHOW_ACTION_TYPE eAction, KQ_ItemGradeType eGrade) =>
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
