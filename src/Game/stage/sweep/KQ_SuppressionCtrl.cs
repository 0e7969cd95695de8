namespace Orvane.Game;

/// <summary>
/// Button that sweeps a stage: the hero clears it several times at once, for tickets. The hero must have cleared the
/// stage with all stars.
/// </summary>
public class KQ_SuppressionCtrl : KQ_Component
{
    /// <summary>Number of runs in the sweep.</summary>
    public long m_lUseTicketQuantity = 1;

    /// <summary>The button.</summary>
    [Needed]
    public Button m_vTrigger = null!;

    /// <summary>Number of runs. In red if the player has too few tickets for them.</summary>
    public Label? m_vTEXT;

    /// <summary>Adventure points that all runs together cost.</summary>
    public Label? m_vPoints;

    /// <summary>Shown if the hero has not got all stars of the stage.</summary>
    public SceneObject? m_vLockSuppression;

    /// <summary>
    /// Window that contains the button. In the result window of a sweep, the player has already chosen which items are
    /// sold.
    /// </summary>
    public KQ_CallLocaleType m_eCallLocaleType;

    private KQ_SuppressResultCtrl? m_vSuppressResultCTRL;
    private KQ_StagePrepareCtrl? m_vPrepareWindowCTRL;
    private KQ_StageDB? m_vStageDB;

    /// <summary>True if the hero may sweep the stage, because they have cleared it with all stars.</summary>
    private bool IsUnlocked => m_vStageDB?.a_eResult == KQ_StageResult.Perfect;

    private bool HasTickets => Account.a_iBoostSUPPRESSIONPoint >= SweepPrice.GetTickets(m_lUseTicketQuantity);

    /// <summary>
    /// Shows the price of a sweep of the current stage, and enables the button if the hero can sweep it.
    /// </summary>
    public void ResetSuppression(KQ_StagePrepareCtrl? vPrepareWindow, KQ_SuppressResultCtrl? vResultWindow)
    {
        m_vPrepareWindowCTRL = vPrepareWindow;
        m_vSuppressResultCTRL = vResultWindow;
        m_vStageDB = Account.GetCharacterDB()?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID);

        var vStage = m_vStageDB?.a_vStageData;
        var lPoints = vStage == null ? 0 : SweepPrice.GetPoints(vStage, m_lUseTicketQuantity);
        m_vTEXT.OrNull()?.Text = $"x {m_lUseTicketQuantity}";
        m_vTEXT.OrNull()?.Colour = Theme.Colours[HasTickets ? "text1" : "danger"];
        m_vTEXT.OrNull()?.Owner.SetActive(IsUnlocked);
        ShowPrice(m_vPoints, lPoints, bTooHigh: Account.a_lAdventurePoint < lPoints);
        m_vPoints.OrNull()?.Owner.SetActive(IsUnlocked);
        m_vLockSuppression.OrNull()?.SetActive(!IsUnlocked);
        m_vTrigger.Usable = IsUnlocked;
    }

    public virtual void Lock() => m_vTrigger.Usable = false;

    public virtual void UnLock() => m_vTrigger.Usable = IsUnlocked;

    /// <summary>
    /// Called when the player presses the button. Offers tickets if they have too few, or asks which items will be
    /// sold, and then starts the sweep.
    /// </summary>
    public virtual void StartSuppression()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        if (!HasTickets)
        {
            vScreen.AskToConfirm(
                Localization.Get("text_key_not_enough_suppressboost"),
                CreateEventDelegate(vScreen, nameof(vScreen.OpenShopSuppress))
            );
            return;
        }

        if (!IsUnlocked || !m_vSuppressResultCTRL.Exists())
            return;

        // Forgets what the last run has brought.
        Account.GetCharacterDB()!.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);

        if (m_eCallLocaleType == KQ_CallLocaleType.Result)
        {
            // Starts the sweep at once. In the result window of another one, the player has already chosen which items
            // will be sold.
            OnResponse();
        }
        else
        {
            var onItemsChosen = CreateEventDelegate(this, nameof(OnResponse));
            vScreen.OpenSuppressionAutoSellSetPopupUI(KQ_CallLocaleType.Prepare, onItemsChosen);
        }
    }

    /// <summary>
    /// Called when the player has chosen which items will be sold: asks the service to start the sweep.
    /// </summary>
    public void OnResponse() =>
        m_vPrepareWindowCTRL
            .OrNull()
            ?.RequestStart((int)m_lUseTicketQuantity, CreateEventDelegate(this, nameof(OnAPIComplete)));

    /// <summary>Called when the service has accepted the sweep: opens its result window.</summary>
    public void OnAPIComplete()
    {
        m_vSuppressResultCTRL.OrNull()?.Enable((int)m_lUseTicketQuantity);
        if (m_vPrepareWindowCTRL.OrNull() is not { } vWindow)
            return;

        vWindow.ResetSuppressionCondition();
        vWindow.ResetLabels();
    }
}
