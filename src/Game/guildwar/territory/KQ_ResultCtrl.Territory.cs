using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

// The result window after a territory battle, and the ways out that both wars share.
public partial class KQ_ResultCtrl
{
    private const float SlotInWar = 68;

    /// <summary>Beside the two gains, which in a war are not experience and gold.</summary>
    public Sprite?[]? m_vGainIcons;

    /// <summary>The verdict after a defeat.</summary>
    public Label? m_vWavesWon;

    public void ResetPlayerPoint(
        bool bSuccess,
        long lPoint,
        long lPlunderPoint,
        long lBattlePoint,
        KQ_CharacterCtrl? vCharCtrl
    )
    {
        ShowWarGain(eLabelGroups.exp, "text_key_guild_territory_point", "point_territory", lPoint);
        if (WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint) is > 0 and var iWave)
            ShowWarGain(eLabelGroups.gold, "text_key_ui_get_merit", "icon_fame", lPoint / iWave);
        ArrangeForWaves();
        if (bSuccess)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.dominion_win, 1);
    }

    /// <summary>Settles the battle while a war is on.</summary>
    public void OnFinishGuildTerritory()
    {
        if (
            !m_bClosing
            && KQ_AccountCtrl.a_eWarState is KQ_GuildWarState.Territory or KQ_GuildWarState.Plunder
            && Stage.OrNull() is { } vStage
        )
        {
            Close(vStage.SubmitEarnings(HasWon, CreateEventDelegate(this, nameof(OnRetryGuildTerritory))));
        }
    }

    public void OnTerritoryOrPlunderExit(KQ_SceneLoader? vSceneLoader)
    {
        if (Stage.OrNull() is not { } vStage)
            return;

        vStage.OnFinishSTATE(m_eResult, m_bSuccess);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        OnRetryGuildTerritory();
    }

    /// <summary>A star for each wave that was won, and five items beside the stones.</summary>
    private void ArrangeForWaves()
    {
        Hide(LevelRow);
        SetPartsActive(m_eResult != KQ_StageResult.Pause, m_vRankDecoBack);
        if (
            m_eResult != KQ_StageResult.Pause
            && Stage.OrNull()?.a_iTerritoryStage is > 0 and <= (int)KQ_TerritoryStepType.clear and var iWaves
        )
        {
            Show(eSuccessGroups.notbad + 1 - iWaves);
        }
        if (m_vItemGrid.OrNull() is not { } vGrid)
            return;

        vGrid.Cell = vGrid.Cell with { X = SlotInWar + 5 };
        foreach (var (i, vSlot) in vGrid.Items.Index())
        {
            vSlot.Get<Widget>().OrNull()?.Size = new(SlotInWar);
            if (vSlot.Get<KQ_ItemCtrl>().OrNull() is { a_vItem: { } vItem } vEntry && Stage.OrNull() is { } vStage)
                MarkTerritoryReward(vEntry, vItem, vStage.a_iTerritoryStage, i);
        }

        vGrid.RepositionNow();
    }

    private static void MarkTerritoryReward(KQ_ItemCtrl vSlot, KQ_ItemBase vItem, int iStep, int iIndex)
    {
        vSlot.OnSubHideObject(iStep == 0 || iIndex >= iStep + 2 ? KQ_SubHideType.sub : KQ_SubHideType.main);
        if (iStep == (int)KQ_TerritoryStepType.clear)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Grade,
                SHOW_ACTION_TYPE.Territory,
                (int)vItem.a_eGrade,
                vItem
            );
        }
    }

    /// <summary>The spoils stay in sight after a defeat, so the verdict moves up and the advice makes way.</summary>
    internal void ShowWavesWon(int iWaves)
    {
        ResetFormatKEY(m_vWavesWon, iWaves == 0 ? "text_key_ui_explore_fail" : $"text_key_ui_territory_stage{iWaves}");
        Write(eFailGroups.btt_go_lobby, "text_key_ui_guild_lobby");
        Hide(eFailGroups.fail, eFailGroups.btt_go_skill, eFailGroups.btt_go_shop, eFailGroups.btt_go_inven);
        Show(m_vWavesWon, eLabelGroups.reward_label, eLabelGroups.gold_title);
    }

    /// <param name="eValue">The label of the experience, or that of the gold.</param>
    private void ShowWarGain(eLabelGroups eValue, string strTitleKEY, string strIcon, long lValue)
    {
        var vTitle = GetLabels(eValue == eLabelGroups.exp ? eLabelGroups.exp_title : eLabelGroups.gold_title);
        ResetLocalizeKEY(vTitle.OrNull()?.Owner.Get<LocalizedLabel>(), strTitleKEY);
        vTitle.OrNull()?.Colour = m_vGoldExpLabelFinishColor;
        m_vGainIcons.At(eValue == eLabelGroups.exp ? 0 : 1).OrNull()?.SpriteName = strIcon;
        ResetWealth(GetLabels(eValue), lValue);
    }
}
