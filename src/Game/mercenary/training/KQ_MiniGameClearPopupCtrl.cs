namespace Orvane.Game;

/// <summary>Popup that congratulates the player on a cleared training, and claims the reward.</summary>
public class KQ_MiniGameClearPopupCtrl : KQ_SimpleComp
{
    /// <summary>Labels, by <see cref="KQ_LabelType"/>.</summary>
    public Label?[]? m_vLabels;

    public LocalizedLabel? m_vTitleLocalize;
    public Sprite? m_vClearICON;

    private KQ_MiniGameLevelType m_eMiniGameLevelType = KQ_MiniGameLevelType.easy;
    private int m_iGameScore;
    private float m_fPlayTime;

    public enum KQ_LabelType
    {
        clear_time_label,
        clear_score_label,
        count,
    }

    /// <summary>Shows the result of the training. Returns false if the score is below the target.</summary>
    public bool ResetCTRL(KQ_MiniGameLevelType eMiniGameLevel, int iGameScore, float fPlayTime)
    {
        var vLevel = KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(KQ_ChartType.MiniGame, (int)eMiniGameLevel);

        // A level that the table does not contain has no target.
        bool bIsCleared = vLevel == null || iGameScore >= vLevel.a_iClearScore;
        if (!bIsCleared)
            return false;

        m_eMiniGameLevelType = eMiniGameLevel;
        m_iGameScore = iGameScore;
        m_fPlayTime = fPlayTime;

        // Each language has its own picture of the word, so the text is the name of that picture.
        m_vClearICON.OrNull()?.SpriteName = Localization.Get("text_key_ui_result_pve_success_text");
        ResetTitle();
        ResetScore();
        UserPlayTime();
        return true;
    }

    public void ResetTitle() => ResetLocalizeKEY(m_vTitleLocalize, KQ_MiniGameCtrl.GetTitleKey(m_eMiniGameLevelType));

    public void ResetScore() => ResetWealth(GetLabels(KQ_LabelType.clear_score_label), m_iGameScore);

    public void UserPlayTime() =>
        ResetFormatKEY(
            GetLabels(KQ_LabelType.clear_time_label),
            PlainValueKey,
            KQ_MiniGameCtrl.PlayTimeText(m_fPlayTime)
        );

    public Label? GetLabels(KQ_LabelType eType) => m_vLabels.At((int)eType);

    /// <summary>Claims the reward.</summary>
    public void OnMiniGameReward() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_MINI_GAME_CLEAR((int)m_eMiniGameLevelType, m_iGameScore, m_fPlayTime, vDelegate: null)
        );
}
