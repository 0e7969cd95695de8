namespace Orvane.Game;

/// <summary>
/// Popup over a cutscene. Shows the name of the boss, and a button to skip the cutscene if the hero has cleared this
/// stage before.
/// </summary>
public class KQ_CutscenePopupCtrl : KQ_SimpleComp
{
    /// <summary>Button that skips the cutscene. Hidden at first.</summary>
    public SceneObject? m_vSkipButton;

    /// <summary>Name of the boss.</summary>
    public LocalizedLabel? m_vLocalizeKey;

    private KQ_CutsceneCtrl? m_vCutsceneCtrl;

    /// <summary>Connects the popup with its cutscene, and shows the name and the button.</summary>
    public virtual void ResetCutsceneCtrl(KQ_CutsceneCtrl? vCtrl)
    {
        m_vCutsceneCtrl = vCtrl;
        if (Account.GetCharacterDB()?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID) is not { } vStage)
            return;

        if (m_vLocalizeKey.Exists())
            Start(ResetLocalize());

        // The player can only skip what they have seen in an earlier run.
        var bWasCleared = vStage.GetBestRank().IsVictory();
        if (bWasCleared)
            m_vSkipButton.OrNull()?.SetActive(true);
    }

    /// <summary>Skips the cutscene.</summary>
    public virtual void Stop() => m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();

    /// <summary>
    /// Shows the name of the boss. Goes on as long as the popup is open, because in a room the boss may appear after
    /// the cutscene has begun.
    /// </summary>
    private IEnumerator ResetLocalize()
    {
        while (true)
        {
            var strKey = (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vGamePanel.OrNull()?.a_strBossNameKey;
            if (strKey != m_vLocalizeKey.OrNull()?.Key)
                ResetLocalizeKEY(m_vLocalizeKey, strKey);

            yield return null;
        }
    }
}
