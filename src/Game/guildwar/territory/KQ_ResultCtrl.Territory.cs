using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

// The result window after a territory battle, and the ways out that both wars share.
public partial class KQ_ResultCtrl
{
    /// <summary>Beside the two gains, which in a war are not experience and gold.</summary>
    public Sprite?[]? m_vGainIcons;

    public void ResetPlayerPoint(bool bSuccess, long lPoint, long lPlunderPoint, long lBattlePoint, KQ_CharacterCtrl? vCharCtrl)
    {
        ShowWarGain(eLabelGroups.exp, "text_key_guild_territory_point", "point_territory", lPoint);
        if (WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint) is > 0 and var iWave)
            ShowWarGain(eLabelGroups.gold, "text_key_ui_get_merit", "icon_fame", lPoint / iWave);
        if (bSuccess)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.dominion_win, 1);
    }

    /// <summary>Sends the result of the war that is being fought, whichever the stage was of.</summary>
    public void OnFinishGuildTerritory()
    {
        if (m_bClosing || m_vStageData == null || Account.GetCharacterDB() is not { } vRecord)
            return;

        var onFinish = CreateEventDelegate(this, nameof(OnRetryGuildTerritory));
        if (KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Territory)
            Close(Account.DoAPI_GUILD_TERRITORY_RESULT(m_vStageData.a_iID, vRecord.a_lTerritoryPoint, onFinish));
        else if (KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder && Stage.OrNone() is { } vStage)
            SendPlunder(vStage, vRecord, onFinish);
    }

    public void OnTerritoryOrPlunderExit(KQ_SceneLoader? vSceneLoader)
    {
        if (Stage.OrNone() is not { } vStage)
            return;

        vStage.OnFinishSTATE(m_eResult, m_bSuccess);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        OnRetryGuildTerritory();
    }

    /// <param name="eValue">The label of the experience, or that of the gold.</param>
    private void ShowWarGain(eLabelGroups eValue, string strTitleKEY, string strIcon, long lValue)
    {
        var vTitle = GetLabels(eValue == eLabelGroups.exp ? eLabelGroups.exp_title : eLabelGroups.gold_title);
        ResetLocalizeKEY(vTitle.OrNone()?.Owner.Get<LocalizedLabel>(), strTitleKEY);
        vTitle.OrNone()?.Colour = m_vGoldExpLabelFinishColor;
        m_vGainIcons.At(eValue == eLabelGroups.exp ? 0 : 1).OrNone()?.SpriteName = strIcon;
        ResetWealth(GetLabels(eValue), lValue);
    }
}
