using static Orvane.Game.KQ_TopMenuCtrl.KQ_MenuObjects;
using Style = Orvane.Game.KQ_MenuStyle;

namespace Orvane.Game;

// What the bar shows in each style: its parts, its title, the icon of the back button, and a character.
public partial class KQ_TopMenuCtrl
{
    private static readonly IReadOnlyList<KQ_MenuObjects> Shortcuts = [Inventory, Achieve, Skill, Shop];

    /// <summary>Current style. Set in a layout, it is the initial style.</summary>
    public KQ_MenuStyle m_eMenuType = Style.None;

    /// <summary>If true, a bar without an initial style shows its title and back button.</summary>
    public bool m_bShowTitleWithoutStyle;

    /// <summary>Positions of the four shortcuts. They need the same parent as the shortcuts.</summary>
    public SceneObject?[]? m_vShortCutPositions;

    public LocalizedLabel? m_vTitle;

    /// <summary>Title for the live raid, whose bar shows only a title and a back button.</summary>
    public LocalizedLabel? m_vOnlyTitle;

    /// <summary>Parent of the widgets that show the player's own character.</summary>
    public SceneObject? m_vCharInfo;

    /// <summary>Portraits. The index is the account's character slot.</summary>
    public SceneObject?[]? m_vCharIMG;

    public Label? m_vName;
    public Label? m_vLevel;
    public Label? m_vEXP;
    public KQ_GaugeCtrl? m_vProgressBar;

    /// <summary>Level of the player whose profile is open.</summary>
    public Label? m_vUserLevelLabel;

    /// <summary>Nickname of the player whose profile is open.</summary>
    public Label? m_vUserNameLabel;

    private KQ_CharacterCtrl? m_vUserCtrl;

    /// <summary>Current style. Call <see cref="ResetMenuStyle"/> after changing it.</summary>
    [NotContent]
    public KQ_MenuStyle a_eMenuType
    {
        get => m_eMenuType;
        set => m_eMenuType = value;
    }

    /// <summary>Character of the player whose profile is open.</summary>
    [NotContent]
    public KQ_CharacterCtrl? a_vUserCtrl
    {
        get => m_vUserCtrl;
        set => m_vUserCtrl = value;
    }

    private bool IsProfileStyle =>
        m_eMenuType
            is Style.UserInfo
                or Style.FriendInfoClose
                or Style.RaidDungeonClose
                or Style.ArenaUserDetialInfo
                or Style.GuildUserInfo
                or Style.RankingInfoPrepare
                or Style.RankingInfoClose
                or Style.HallOfHonor
                or Style.PersonalRank
                or Style.RealTimeRaidUserInfo;

    /// <summary>Shows the parts that belong to the current style, and hides all others.</summary>
    public void ResetMenuStyle()
    {
        var vShownParts = GetPartsOfStyle();
        for (var ePart = Title; ePart < Count; ePart++)
            SetPartActive(ePart, vShownParts.Contains(ePart));

        // Each shortcut has a fixed position, so hidden ones leave a gap.
        for (var i = 0; i < Shortcuts.Count; i++)
        {
            if (vShownParts.Contains(Shortcuts[i]) && m_vShortCutPositions.At(i) is { } vPosition)
                GetActiveOBJ(Shortcuts[i])?.LocalPosition = vPosition.LocalPosition;
        }

        ResetCharInfo();
        ResetTitleText();
        ResetTopValue();
    }

    /// <summary>Shows the title of the current style. Styles without a title keep the text as it is.</summary>
    public void ResetTitleText()
    {
        var vLabel = m_eMenuType == Style.RealTimeRaid ? m_vOnlyTitle : m_vTitle;
        ResetLocalizeKEY(vLabel, GetTitleKey());
    }

    /// <summary>Changes the title if it is visible.</summary>
    public void ResetTitleText(string? strTitleKey)
    {
        if (m_vTitle.Exists() && m_vTitle.Owner.ActiveInTree)
            ResetLocalizeKEY(m_vTitle, strTitleKey);
    }

    /// <summary>Sets the icon of the back button: a house or an arrow.</summary>
    public void SetAncientButtonType(bool bHome) =>
        ButtonOf(Back)?.Icon.OrNull()?.SpriteName = bHome ? "btn_home" : "btn_back";

    /// <summary>Shows the player whose profile is open, or else the player's own character.</summary>
    public void ResetCharInfo()
    {
        if (IsProfileStyle && m_eMenuType != Style.RankingInfoPrepare)
            ShowProfilePlayer();
        else
            ShowOwnCharacter();
    }

    private void ShowProfilePlayer()
    {
        if (!m_vUserCtrl.Exists())
            return;

        ResetFormatKEY(m_vUserLevelLabel, "text_key_ui_format_level", m_vUserCtrl.a_vUnitBaseDB?.a_iLevel ?? 1);
        ResetFormatKEY(m_vUserNameLabel, PlainValueKey, m_vUserCtrl.a_strNickName);
        ShowExperience(m_vUserCtrl.a_vCharacterDB);
    }

    private void ShowOwnCharacter()
    {
        if (Account.GetCharacterDB() is not { } vHero)
            return;

        m_vName.OrNull()?.Text = Account.a_strNickName;
        NumberText.Show(m_vLevel, vHero.a_iLevel);
        ShowExperience(vHero);
        m_vCharIMG.ShowOnly(Account.a_btSlotIndex);
    }

    private void ShowExperience(KQ_CharacterDB? vHero)
    {
        var dPercent = vHero is { a_lMaxEXP: > 0 } ? vHero.a_lLevelEXP * 100.0 / vHero.a_lMaxEXP : 0;
        m_vProgressBar.OrNull()?.InitValue((float)(dPercent / 100));
        ResetFormatKEY(m_vEXP, "text_key_ui_format_exp_value", Math.Round(dPercent, 2));
    }

    private string? GetTitleKey() =>
        m_eMenuType switch
        {
            Style.Inventory => "text_key_ui_inven_text",
            Style.Skill => "text_key_ui_go_skill",
            Style.Shop => "text_key_ui_go_shop",
            Style.StageSelect => "text_key_ui_stage",
            Style.Book => "text_key_item_book",
            Style.Friend => "text_key_friend",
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
        };

    private KQ_MenuObjects[] GetPartsOfStyle() =>
        m_eMenuType switch
        {
            Style.Inventory or Style.StageSelect => WithCommonParts(Title, Back, AdventurePoints, Gold, Mail, BuffUI),
            Style.Skill or Style.Book => WithCommonParts(Title, Back, AdventurePoints, Gold, Mail),
            Style.Shop => WithCommonParts(Title, Back, Friend, Gold, Mail),
            Style.StagePrepare => WithCommonParts(Title, StagePrepareClose, AdventurePoints, Gold, Mail),
            Style.Lobby => WithCommonParts(CharInfo, ExpBar, AdventurePoints, Gold, Mail, Option, Channel, BuffUI),
            Style.Friend => WithCommonParts(Title, AdventurePoints, Gold, Option),
            Style.DaliyDungeonPrepare => WithCommonParts(Title, DaliyKey, Gold, Mail, Option),
            Style.KayaPrepare => WithCommonParts(Title, KayaKey, Gold, Mail, Option),
            Style.RaidDungeonPrepare => WithCommonParts(Title, RaidKey, Gold, Mail, Option),
            Style.ArenaPrepare => WithCommonParts(Title, ExpBar, ArenaKey, FamePoint, Mail, Option),
            Style.SubjugatePrepare or Style.BattlefieldPrepare => WithCommonParts(Title, Gold, Mail, Option),
            Style.Guild => KQ_AccountCtrl.a_eWarState switch
            {
                KQ_GuildWarState.Territory => WithCommonParts(Title, Back, TerritoryKey, Gold, Mail),
                KQ_GuildWarState.Plunder => WithCommonParts(Title, Back, PlunderKey, Gold, Mail),
                _ => WithCommonParts(Title, Back, Gold, Mail),
            },
            Style.CostumeShop => WithCommonParts(Title, Back, CostumeStone, Gold, Mail),
            Style.AncientForce => WithCommonParts(Title, Back, btt_ancient_ticket, Gold, Mail, BuffUI),
            Style.RealTimeRaid => [TitleBG, TitleOnly, Back],
            _ when IsProfileStyle => [UserInformationClose, CharInfoTitle, ExpBar],
            _ => [],
        };

    private static KQ_MenuObjects[] WithCommonParts(params KQ_MenuObjects[] vParts) =>
        [TitleBG, Odin, .. Shortcuts, .. vParts];

    /// <summary>
    /// Returns whether the back button leads to the town. Only correct once the scene has been loaded.
    /// </summary>
    private bool BackLeadsToTown() =>
        m_eMenuType switch
        {
            Style.Inventory or Style.Skill or Style.Book or Style.Guild => KQ_ResMGR.a_inst.a_strLastScene
                == KQ_Constant.m_strSceneTown,
            Style.Shop => KQ_ResMGR.a_inst.a_strPrevScene == KQ_Constant.m_strSceneTown,
            Style.StageSelect or Style.RealTimeRaid or Style.CostumeShop or Style.AncientForce => true,
            _ => false,
        };
}
