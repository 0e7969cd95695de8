using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

/// <summary>
/// What the week pays: to the guilds when it is opened from the battle tab, to the best members from the members' tab.
/// </summary>
public class KQ_GuildTerritoryRewardMgrCtrl : KQ_SimpleComp
{
    private static readonly string[] m_TitleKEYs =
    [
        "text_key_ui_guild_territory_weekly_reward",
        "text_key_ui_personal_weekly_reward",
    ];

    /// <summary>By <see cref="KQ_GuildRankRewardLabel"/>.</summary>
    [Needed]
    public Label[] m_vLabels = [];

    /// <summary>The fame of the first rank, whose place among the labels has its gold.</summary>
    [Needed]
    public Label m_vTopFame = null!;

    [Needed]
    public LocalizedLabel m_vTITLE = null!;

    [Needed]
    public Label[] m_vCutLines = [],
        m_vCutLineRanks = [];

    [Needed]
    public SceneObject[] m_vGroupByInnerFrame = [];

    [Needed]
    public KQ_GuildPersonalRankNoticeItemCtrl[] m_vPersonalRankRewardNotice = [];

    private KQ_InnerFrameType m_eCurrFrame;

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

    public void ResetTerriRewardLabel()
    {
        if ((View?.a_vCurrInnerFrame as KQ_GuildBattleInnerFrame)?.a_vCurrSelectedArea?.a_vDATA is { } vLand)
        {
            m_vLabels[(int)KQ_GuildRankRewardLabel.rank1_value].Text =
                $"{Wealth(vLand.a_iGoldMin)} ~ {Wealth(vLand.a_iGoldMax)}";
        }
        foreach (var (iPlace, vLine) in m_vGuildRewardDATA.Take((int)KQ_GuildRankRewardLabel.info).Index())
            ResetWealth(iPlace == 0 ? m_vTopFame : m_vLabels[iPlace], (long)vLine.a_fRewardFame);
        if (
            m_dicTerritoryBasicDATA.ContainsKey(UnRankingCutline)
            && m_dicTerritoryBasicDATA.ContainsKey(UnRankingReward)
        )
        {
            ResetFormatKEY(
                m_vLabels[(int)KQ_GuildRankRewardLabel.info],
                "text_key_guild_territory_reward_rank_remainder",
                WarValue(UnRankingCutline),
                WarValue(UnRankingReward)
            );
        }
    }

    public void ResetPersonalRankingRewardNotice()
    {
        if (m_vPersonalRankRewardNotice is not [var vFirst, var vSecond, var vThird])
            return;

        for (
            var (i, iFrom) = (0, 1);
            m_vGuildBounsReinforceDATA.Count == m_vCutLines.Length && i < m_vCutLines.Length;
            i++
        )
        {
            var vBand = m_vGuildBounsReinforceDATA[i];
            ResetFormatKEY(m_vCutLines[i], "text_key_ui_format_plus_val_percent", vBand.a_fBonusValue);
            ResetFormatKEY(m_vCutLineRanks[i], "text_key_territory_places", iFrom, vBand.a_iLimitLine);
            iFrom = vBand.a_iLimitLine + 1;
        }

        vFirst.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_001", [10]);
        vSecond.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_002");
        vThird.ResetCTRL("text_key_ui_guild_personalrank_reward_notice_003");
        vThird.AddSubNotice("text_key_ui_guild_personalrank_reward_notice_003_001", [5]);
        vThird.AddSubNotice("text_key_ui_guild_personalrank_reward_notice_003_002", [3, 5]);
    }

    private static string Wealth(int iGold) => Localization.Format("text_key_ui_format_wealth", iGold);
}

/// <summary>A line of explanation, with indented lines below it.</summary>
public class KQ_GuildPersonalRankNoticeItemCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strSubITEM = "Prefabs/UI/Guild/ui_guild_sub_notice_item";

    [Needed]
    public Label m_vNoticeLabel = null!;
    public ChildLayout? m_vSubTable;

    public void ResetCTRL(string strKEY, object[] vPARAMs) => ResetFormatKEY(m_vNoticeLabel, strKEY, vPARAMs);

    /// <summary>Also takes the indented lines away.</summary>
    public void ResetCTRL(string strKEY)
    {
        ResetCTRL(strKEY, []);
        foreach (var vLine in m_vSubTable.OrNull()?.Owner.Children.ToArray() ?? [])
        {
            vLine.SetActive(false);
            vLine.Destroy();
        }
    }

    public void AddSubNotice(string strKEY, params object[] vPARAMs) =>
        CurrentScreen
            ?.AddItem<KQ_GuildPersonalRankNoticeSubItemCtrl>(m_strSubITEM, m_vSubTable.OrNull()?.Owner)
            ?.ResetCTRL(strKEY, vPARAMs);
}

/// <summary>An indented line of explanation.</summary>
public class KQ_GuildPersonalRankNoticeSubItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vNoticeLabel = null!;

    public void ResetCTRL(string strKEY, params object[] vPARAMs) => ResetFormatKEY(m_vNoticeLabel, strKEY, vPARAMs);
}
