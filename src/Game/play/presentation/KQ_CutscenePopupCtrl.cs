namespace Orvane.Game;

/// <summary>
/// Lies over a cutscene: it names the boss, and offers a skip to those who have cleared the stage before.
/// </summary>
public class KQ_CutscenePopupCtrl : KQ_SimpleComp
{
    /// <summary>Starts hidden.</summary>
    public SceneObject? m_vSkipButton;

    /// <summary>The boss's name.</summary>
    public LocalizedLabel? m_vLocalizeKey;

    private KQ_CutsceneCtrl? m_vCutsceneCtrl;

    public virtual void ResetCutsceneCtrl(KQ_CutsceneCtrl? vCtrl)
    {
        m_vCutsceneCtrl = vCtrl;
        if (Account.GetCharacterDB()?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID) is not { } vStage)
            return;

        if (m_vLocalizeKey.Exists())
            Start(ResetLocalize());

        if (vStage.GetBestRank() < KQ_StageResult.Count)
            m_vSkipButton.OrNull()?.SetActive(true);
    }

    public virtual void Stop() => m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();

    // In a room the boss may arrive after its cutscene has begun.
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
