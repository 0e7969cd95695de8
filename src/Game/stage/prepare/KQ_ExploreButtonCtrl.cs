namespace Orvane.Game;

/// <summary>Start button of a stage. Can also repeat the stage automatically.</summary>
public class KQ_ExploreButtonCtrl : KQ_Component
{
    /// <summary>Price of a run in adventure points.</summary>
    public Label?[]? m_vPoint;

    /// <summary>Loads the stage after the service has accepted the start.</summary>
    public KQ_SceneLoader? m_vSceneLoader;

    private KQ_StagePrepareCtrl? m_vParent;
    private KQ_CharacterDB? m_vCHAR;
    private KQ_StageDB? m_vStageDB;

    /// <summary>Prepares the button for the current stage, and shows the price.</summary>
    public void ResetExploreButton(KQ_StagePrepareCtrl vParent)
    {
        m_vParent = vParent;
        m_vCHAR = Account.GetCharacterDB();
        m_vStageDB = m_vCHAR?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID);

        var isFree = KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Adventure);
        var lPrice = isFree ? 0 : m_vStageDB?.a_vStageData?.a_lUseAdventurePoint ?? 0;
        foreach (var vLabel in m_vPoint ?? [])
            ResetFormatKEY(vLabel, "text_key_ui_format_magnification_val", lPrice);
    }

    /// <summary>
    /// True if the hero may start the stage. If they have to clear the stage before it first, a message says so.
    /// </summary>
    public bool CheckNextStage()
    {
        if (m_vStageDB?.a_vStageData is not { } vStage)
            return false;

        if (m_vCHAR!.MayStart(vStage))
            return true;

        ShowBriefMessage("text_key_previous_stage_noclear");
        return false;
    }

    /// <summary>Called when the player presses the button: asks the service to start the stage.</summary>
    public void StartExplore()
    {
        if (CheckNextStage())
            m_vParent.OrNull()?.RequestStart(0, CreateEventDelegate(this, nameof(OnAPIComplete)));
    }

    /// <summary>Called when the service has accepted the start: loads the stage.</summary>
    public void OnAPIComplete()
    {
        // This also stores the selected boosts, for the next start of the game.
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        if (!m_vSceneLoader.Exists() || m_vStageDB?.a_vStageData is not { } vStage)
            return;

        // The run is paid, so the player must not leave for another place now.
        CurrentScreen?.EnableINPUT(false);
        m_vSceneLoader.SetTargetStage(vStage);
        m_vSceneLoader.LoadScene();
    }

    /// <summary>
    /// Begins to repeat the stage automatically. The hero must have cleared the stage before, and the player must be
    /// able to pay a run.
    /// </summary>
    public void ConsecutivelyExplore(KQ_StageUI vUI)
    {
        // This shows a message if the stage is still locked.
        var isOpen = CheckNextStage();
        if (!isOpen)
            return;

        if (!m_vStageDB!.IsCleared)
        {
            ShowBriefMessage("text_key_Auto_Repeat_stage");
        }
        else if (!Account.CanPay(m_vStageDB.a_vStageData!))
        {
            vUI.OfferAdventurePoints(onDecline: null);
        }
        else
        {
            // The repetition begins when the player has chosen the items that will be sold.
            var onItemsChosen = CreateEventDelegate(vUI, nameof(vUI.ResetConsecutivelyExplore));
            vUI.OpenSuppressionAutoSellSetPopupUI(KQ_CallLocaleType.Prepare, onItemsChosen);
        }
    }

    private static void ShowBriefMessage(string strKEY) => CurrentScreen?.ShowBriefMessage(Localization.Get(strKEY));
}
