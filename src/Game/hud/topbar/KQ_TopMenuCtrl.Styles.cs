using static Orvane.Game.KQ_TopMenuCtrl.KQ_MenuObjects;
using Style = Orvane.Game.KQ_MenuStyle;

namespace Orvane.Game;

// What each style shows: parts, title, back picture and the character block.
public partial class KQ_TopMenuCtrl
{
    private static readonly IReadOnlyList<KQ_MenuObjects> Shortcuts = [Inventory, Achieve, Skill, Shop];

    /// <summary>The style that the bar starts in.</summary>
    public KQ_MenuStyle m_eMenuType = Style.None;

    /// <summary>A bar that starts without a style still has its back button and the title that the layout gave it.</summary>
    public bool m_bPlainWithoutStyle;

    /// <summary>Where the four shortcuts stand; these share the shortcuts' parent.</summary>
    public SceneObject?[]? m_vShortCutPositions;

    /// <summary>The screen's title.</summary>
    public LocalizedLabel? m_vTitle;

    /// <summary>The title of a bar that shows nothing else.</summary>
    public LocalizedLabel? m_vOnlyTitle;

    /// <summary>The block of the player's own character.</summary>
    public SceneObject? m_vCharInfo;

    /// <summary>One portrait for each character slot.</summary>
    public SceneObject?[]? m_vCharIMG;

    public Label? m_vName;
    public Label? m_vLevel;
    public Label? m_vEXP;
    public KQ_GaugeCtrl? m_vProgressBar;

    /// <summary>The level of the player whose profile is open.</summary>
    public Label? m_vUserLevelLabel;

    /// <summary>That player's name.</summary>
    public Label? m_vUserNameLabel;

    private KQ_CharacterCtrl? m_vUserCtrl;

    /// <summary>Nothing changes on screen before <see cref="ResetMenuStyle"/>.</summary>
    [NotContent]
    public KQ_MenuStyle a_eMenuType { get => m_eMenuType; set => m_eMenuType = value; }

    /// <summary>The character that the profile styles name.</summary>
    [NotContent]
    public KQ_CharacterCtrl? a_vUserCtrl { get => m_vUserCtrl; set => m_vUserCtrl = value; }

    private bool IsProfileStyle => m_eMenuType is Style.UserInfo or Style.FriendInfoClose or Style.RaidDungeonClose
        or Style.ArenaUserDetialInfo or Style.GuildUserInfo or Style.RankingInfoPrepare or Style.RankingInfoClose or Style.HallOfHonor
        or Style.PersonalRank or Style.RealTimeRaidUserInfo;

    public void ResetMenuStyle()
    {
        var vShown = PartsOfStyle();
        for (var ePart = Title; ePart < Count; ePart++)
            GetActiveOBJ(ePart).OrNone()?.SetActive(vShown.Contains(ePart));

        for (var i = 0; i < Shortcuts.Count; i++)
        {
            if (vShown.Contains(Shortcuts[i]) && m_vShortCutPositions.At(i).OrNone() is { } vAnchor)
                GetActiveOBJ(Shortcuts[i]).OrNone()?.LocalPosition = vAnchor.LocalPosition;
        }

        ResetCharInfo();
        ResetTitleText();
        ResetTopValue();
    }

    public void ResetTitleText() => ResetLocalizeKEY(m_eMenuType == Style.RealTimeRaid ? m_vOnlyTitle : m_vTitle, m_eMenuType switch
    {
        Style.Inventory => "text_key_ui_inven_text",
        Style.Skill => "text_key_ui_go_skill",
        Style.Shop => "text_key_ui_go_shop",
        Style.StageSelect => "text_key_ui_stage",
        Style.Book => "text_key_item_book",
        Style.Friend => "text_key_friends",
        Style.FriendInfoClose or Style.RaidDungeonClose => "text_key_ui_char_info",
        Style.DaliyDungeonPrepare => "text_key_ui_day_dungeon",
        Style.KayaPrepare => "text_key_ui_kaya",
        Style.RaidDungeonPrepare => "text_key_ui_raid_title",
        Style.ArenaPrepare => "text_key_ui_arena",
        Style.SubjugatePrepare => "text_key_ui_playlist_trialofvalor",
        Style.BattlefieldPrepare => "text_key_ui_playlist_battlefield",
        Style.Guild => "text_key_chat_guild",
        Style.ChemiPackage => "text_key_ui_chemi_set_package",
        Style.RealTimeRaid => "text_key_ui_realtimeraid",
        Style.CostumeShop => "text_key_ui_costumeshop",
        Style.AncientForce => "text_key_ancient_force",
        _ => null,
    });

    /// <summary>Only while the title is shown.</summary>
    public void ResetTitleText(string? strTitleKey)
    {
        if (m_vTitle.OrNone() is { Owner.ActiveInTree: true })
            ResetLocalizeKEY(m_vTitle, strTitleKey);
    }

    public void SetAncientButtonType(bool bHome) => ButtonOf(Back).OrNone()?.Icon.OrNone()?.SpriteName = bHome ? "btn_home" : "btn_back";

    public void ResetCharInfo()
    {
        if (IsProfileStyle && m_eMenuType != Style.RankingInfoPrepare)
        {
            if (!m_vUserCtrl.Exists())
                return;

            ResetFormatKEY(m_vUserLevelLabel, "text_key_ui_format_level", m_vUserCtrl.a_vUnitBaseDB?.a_iLevel ?? 1);
            ResetFormatKEY(m_vUserNameLabel, m_strValueKEY, m_vUserCtrl.a_strNickName);
        }
        else if (Account.GetCharacterDB() is { } vHero)
        {
            var dPercent = vHero.a_lMaxEXP > 0 ? vHero.a_lLevelEXP * 100.0 / vHero.a_lMaxEXP : 0;
            m_vName.OrNone()?.Text = Account.a_strNickName;
            NumberText.Show(m_vLevel, vHero.a_iLevel);
            m_vProgressBar.OrNone()?.InitValue((float)(dPercent / 100));
            ResetFormatKEY(m_vEXP, "text_key_ui_format_exp_value", Math.Round(dPercent, 2));
            m_vCharIMG.ShowOnly(Account.a_btSlotIndex);
        }
    }

    private static KQ_MenuObjects[] Menu(params KQ_MenuObjects[] vOwn) => [TitleBG, Odin, .. Shortcuts, .. vOwn];

    private KQ_MenuObjects[] PartsOfStyle() => m_eMenuType switch
    {
        Style.Inventory or Style.StageSelect => Menu(Title, Back, Points, Gold, Mail, BuffUI),
        Style.Skill or Style.Book => Menu(Title, Back, Points, Gold, Mail),
        Style.Shop => Menu(Title, Back, Friend, Gold, Mail),
        Style.StagePrepare => Menu(Title, StagePrepareClose, Points, Gold, Mail),
        Style.Lobby => Menu(CharInfo, ExpBar, Points, Gold, Mail, Option, Channel, BuffUI),
        Style.Friend => Menu(Title, Points, Gold, Option),
        Style.DaliyDungeonPrepare => Menu(Title, DaliyKey, Gold, Mail, Option),
        Style.KayaPrepare => Menu(Title, KayaKey, Gold, Mail, Option),
        Style.RaidDungeonPrepare => Menu(Title, RaidKey, Gold, Mail, Option),
        Style.ArenaPrepare => Menu(Title, ExpBar, ArenaKey, FamePoint, Mail, Option),
        Style.SubjugatePrepare or Style.BattlefieldPrepare => Menu(Title, Gold, Mail, Option),
        Style.Guild => KQ_AccountCtrl.a_eWarState switch
        {
            KQ_GuildWarState.Territory => Menu(Title, Back, TerritoryKey, Gold, Mail),
            KQ_GuildWarState.Plunder => Menu(Title, Back, PlunderKey, Gold, Mail),
            _ => Menu(Title, Back, Gold, Mail),
        },
        Style.CostumeShop => Menu(Title, Back, CostumeStone, Gold, Mail),
        Style.AncientForce => Menu(Title, Back, btt_ancient_ticket, Gold, Mail, BuffUI),
        Style.RealTimeRaid => [TitleBG, TitleOnly, Back],
        _ when IsProfileStyle => [UserInformationClose, CharInfoTitle, ExpBar],
        _ => [],
    };

    private bool BackLeadsHome() => m_eMenuType switch
    {
        Style.Inventory or Style.Skill or Style.Book or Style.Guild => KQ_ResMGR.a_inst.a_strLastScene == KQ_Constant.m_strSceneTown,
        Style.Shop => KQ_ResMGR.a_inst.a_strPrevScene == KQ_Constant.m_strSceneTown,
        Style.StageSelect or Style.RealTimeRaid or Style.CostumeShop or Style.AncientForce => true,
        _ => false,
    };

    private void Show(ReadOnlySpan<KQ_MenuObjects> vParts, bool bShow = true)
    {
        foreach (var ePart in vParts)
            GetActiveOBJ(ePart).OrNone()?.SetActive(bShow);
    }
}
