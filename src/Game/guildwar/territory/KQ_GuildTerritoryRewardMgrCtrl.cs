using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

/// <summary>
/// Popup with the weekly rewards. When opened from the battle tab, it shows what guilds get for their ranks. When
/// opened from the members' tab, it shows what the best members get.
/// </summary>
public class KQ_GuildTerritoryRewardMgrCtrl : KQ_SimpleComp
{
    /// <summary>Text keys of the title, by <see cref="KQ_InnerFrameType"/>.</summary>
    private static readonly string[] m_TitleKEYs =
    [
        "text_key_ui_guild_territory_weekly_reward",
        "text_key_ui_personal_weekly_reward",
    ];

    /// <summary>Labels, by <see cref="KQ_GuildRankRewardLabel"/>.</summary>
    [Needed]
    public Label[] m_vLabels = [];

    /// <summary>Fame for rank 1. The label rank1_value shows the gold for rank 1.</summary>
    [Needed]
    public Label m_vTopFame = null!;

    [Needed]
    public LocalizedLabel m_vTITLE = null!;

    /// <summary>Bonuses of the best members, and the ranks that get them.</summary>
    [Needed]
    public Label[] m_vCutLines = [],
        m_vCutLineRanks = [];

    /// <summary>Groups of the layout, by <see cref="KQ_InnerFrameType"/>.</summary>
    [Needed]
    public SceneObject[] m_vGroupByInnerFrame = [];

    [Needed]
    public KQ_GuildPersonalRankNoticeItemCtrl[] m_vPersonalRankRewardNotice = [];

    private KQ_InnerFrameType m_eCurrFrame;

    /// <summary>The tab of the guild screen from which the popup was opened.</summary>
    public enum KQ_InnerFrameType
    {
        Battle,
        management,
    }

    public enum KQ_GuildRankRewardLabel
    {
        rank1_value,
        rank2_value,
        rank3_value,
        rank4_value,
        info,
        Count,
    }

    private static KQ_GuildBaseView? View => KQ_GuildUI.Current?.a_vCurrView.OrNull();

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        ResetGroup();
        ResetLocalizeKEY(m_vTITLE, m_TitleKEYs[(int)m_eCurrFrame]);
        if (m_eCurrFrame == KQ_InnerFrameType.Battle)
            ResetTerriRewardLabel();
        else
            ResetPersonalRankingRewardNotice();
    }

    /// <summary>Shows the group that belongs to the current tab of the guild screen.</summary>
    public void ResetGroup()
    {
        m_eCurrFrame = View?.a_eInnerFrame switch
        {
            KQ_GuildInnerFrameKind.Management => KQ_InnerFrameType.management,
            KQ_GuildInnerFrameKind.Battle => KQ_InnerFrameType.Battle,
            _ => m_eCurrFrame,
        };
        m_vGroupByInnerFrame.ShowOnly((int)m_eCurrFrame);
    }

    /// <summary>Shows the rewards for the guilds on the selected territory.</summary>
    public void ResetTerriRewardLabel()
    {
        var vTerritory = (View?.a_vCurrInnerFrame as KQ_GuildBattleInnerFrame)?.a_vCurrSelectedArea?.a_vDATA;
        if (vTerritory != null)
        {
            string strGoldRange = $"{FormatGold(vTerritory.a_iGoldMin)} ~ {FormatGold(vTerritory.a_iGoldMax)}";
            m_vLabels[(int)KQ_GuildRankRewardLabel.rank1_value].Text = strGoldRange;
        }

        ShowFameOfBestGuilds();
        ShowFameOfOtherGuilds();
    }

    private void ShowFameOfBestGuilds()
    {
        // The label for rank 1 shows the gold, so the fame has a label of its own there.
        Label[] vFameLabels =
        [
            m_vTopFame,
            m_vLabels[(int)KQ_GuildRankRewardLabel.rank2_value],
            m_vLabels[(int)KQ_GuildRankRewardLabel.rank3_value],
            m_vLabels[(int)KQ_GuildRankRewardLabel.rank4_value],
        ];
        foreach (var (vLabel, vReward) in vFameLabels.Zip(m_vGuildRewardDATA))
            ResetWealth(vLabel, (long)vReward.a_fRewardFame);
    }

    /// <summary>Shows what the guilds below rank 10 get if they have enough points.</summary>
    private void ShowFameOfOtherGuilds()
    {
        bool bHasReward =
            m_dicTerritoryBasicDATA.ContainsKey(UnRankingCutline)
            && m_dicTerritoryBasicDATA.ContainsKey(UnRankingReward);
        if (!bHasReward)
            return;

        int iLeastPoints = WarValue(UnRankingCutline);
        int iFame = WarValue(UnRankingReward);
        ResetFormatKEY(
            m_vLabels[(int)KQ_GuildRankRewardLabel.info],
            "text_key_guild_territory_reward_rank_remainder",
            iLeastPoints,
            iFame
        );
    }

    /// <summary>Shows the bonuses for the best members, and explains how the ranking of the members works.</summary>
    public void ResetPersonalRankingRewardNotice()
    {
        // The best ten members get a bonus, the best five a higher one, and the best three the highest.
        const int LastRankWithBonus = 10;
        const int LastRankWithHighBonus = 5;
        const int LastRankWithBestBonus = 3;

        // The layout has one line for each of the three texts.
        if (m_vPersonalRankRewardNotice is not [var vWho, var vHow, var vHowMuch])
            return;

        ShowMemberBonuses();
        vWho.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_001", [LastRankWithBonus]);
        vHow.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_002");
        vHowMuch.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_003");
        vHowMuch.AddSubNotice("text_key_ui_guild_personalrank_reward_notice_003_001", [LastRankWithHighBonus]);

        // "The top 3 get more than the rest of the top 5."
        vHowMuch.AddSubNotice(
            "text_key_ui_guild_personalrank_reward_notice_003_002",
            [LastRankWithBestBonus, LastRankWithHighBonus]
        );
    }

    /// <summary>
    /// Shows the bonuses with their ranks, such as "1 to 3". Each range begins where the one before it ends.
    /// </summary>
    private void ShowMemberBonuses()
    {
        bool bHasLabelForEachBonus = m_vCutLines.Length == m_vGuildBounsReinforceDATA.Count;
        if (!bHasLabelForEachBonus)
            return;

        int iFirstRank = 1;
        for (int i = 0; i < m_vCutLines.Length; i++)
        {
            var vBonus = m_vGuildBounsReinforceDATA[i];
            int iLastRank = vBonus.a_iLimitLine;
            ResetFormatKEY(m_vCutLines[i], "text_key_ui_format_plus_val_percent", vBonus.a_fBonusValue);
            ResetFormatKEY(m_vCutLineRanks[i], "text_key_territory_places", iFirstRank, iLastRank);
            iFirstRank = iLastRank + 1;
        }
    }

    private static string FormatGold(int iGold) => Localization.Format("text_key_ui_format_wealth", iGold);
}

/// <summary>A line of explanation. Indented lines can be added below it.</summary>
public class KQ_GuildPersonalRankNoticeItemCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strSubITEM = "Prefabs/UI/Guild/ui_guild_sub_notice_item";

    [Needed]
    public Label m_vNoticeLabel = null!;
    public ChildLayout? m_vSubTable;

    public void ResetCTRL(string strKEY, object[] vPARAMs) => ResetFormatKEY(m_vNoticeLabel, strKEY, vPARAMs);

    /// <summary>Shows a text and removes the indented lines.</summary>
    public void ResetCTRL(string strKEY)
    {
        ResetCTRL(strKEY, []);
        foreach (var vLine in m_vSubTable.OrNull()?.Owner.Children.ToArray() ?? [])
        {
            vLine.SetActive(false);
            vLine.Destroy();
        }
    }

    /// <summary>Adds an indented line.</summary>
    public void AddSubNotice(string strKEY, params object[] vPARAMs) =>
        CurrentScreen
            ?.AddItem<KQ_GuildPersonalRankNoticeSubItemCtrl>(m_strSubITEM, m_vSubTable.OrNull()?.Owner)
            ?.ResetCTRL(strKEY, vPARAMs);
}

/// <summary>An indented line below a line of explanation.</summary>
public class KQ_GuildPersonalRankNoticeSubItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vNoticeLabel = null!;

    public void ResetCTRL(string strKEY, params object[] vPARAMs) => ResetFormatKEY(m_vNoticeLabel, strKEY, vPARAMs);
}
