namespace Orvane.Game;

/// <summary>Starts the current stage, once or again and again.</summary>
public class KQ_ExploreButtonCtrl : KQ_Component
{
    /// <summary>The points that a run costs.</summary>
    public Label?[]? m_vPoint;

    /// <summary>Loads the stage once the service has agreed.</summary>
    public KQ_SceneLoader? m_vSceneLoader;

    private KQ_StagePrepareCtrl? m_vParent;
    private KQ_CharacterDB? m_vCHAR;
    private KQ_StageDB? m_vStageDB;

    // What the service has been asked to open a run of, whichever stage the window shows by the time it answers.
    private KQ_StageData? m_vStarted;

    public void ResetExploreButton(KQ_StagePrepareCtrl vParent)
    {
        (m_vParent, m_vCHAR) = (vParent, Account.GetCharacterDB());
        m_vStageDB = m_vCHAR?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID);
        var lPrice = KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Adventure)
            ? 0
            : m_vStageDB?.a_vStageData?.a_lUseAdventurePoint ?? 0;
        foreach (var vLabel in m_vPoint ?? [])
            ResetFormatKEY(vLabel, "text_key_ui_format_magnification_val", lPrice);
    }

    /// <summary>
    /// Whether the stage may be started. If the one before it is still to be cleared, the player is told.
    /// </summary>
    public bool CheckNextStage()
    {
        if (m_vStageDB?.a_vStageData is not { } vStage)
            return false;

        if (m_vCHAR!.MayStart(vStage))
            return true;

        Tell("text_key_previous_stage_noclear");
        return false;
    }

    public void StartExplore()
    {
        if (!CheckNextStage())
            return;

        m_vStarted = m_vStageDB!.a_vStageData;
        m_vParent.OrNull()?.RequestStart(0, CreateEventDelegate(this, nameof(OnAPIComplete)));
    }

    public void OnAPIComplete()
    {
        m_vParent.OrNull()?.RememberBoosts();
        if (!m_vSceneLoader.Exists() || m_vStarted is not { } vStage)
            return;

        // The run is paid for: nothing must lead elsewhere now.
        CurrentScreen?.EnableINPUT(false);
        KQ_ResMGR.a_inst.a_iCurrentStageID = vStage.a_iID;
        m_vSceneLoader.SetTargetStage(vStage);
        m_vSceneLoader.LoadScene();
    }

    public void ConsecutivelyExplore(KQ_StageUI vUI)
    {
        if (!CheckNextStage())
            return;

        if (!m_vStageDB!.IsCleared)
        {
            Tell("text_key_Auto_Repeat_stage");
        }
        else if (!Account.CanPay(m_vStageDB.a_vStageData!))
        {
            vUI.OfferAdventurePoints(null);
        }
        else
        {
            vUI.OpenSuppressionAutoSellSetPopupUI(
                KQ_CallLocaleType.Prepare,
                CreateEventDelegate(vUI, nameof(vUI.ResetConsecutivelyExplore))
            );
        }
    }

    private static void Tell(string strKEY) => CurrentScreen?.ShowBriefMessage(Localization.Get(strKEY));
}
