namespace Orvane.Game;

/// <summary>Clears a stage that has all its stars so many times at once, for a ticket each.</summary>
public class KQ_SuppressionCtrl : KQ_Component
{
    /// <summary>The runs of one sweep.</summary>
    public long m_lUseTicketQuantity = 1;

    [Needed]
    public Button m_vTrigger = null!;

    /// <summary>The number of runs.</summary>
    public Label? m_vTEXT;

    /// <summary>The adventure points that all of them cost.</summary>
    public Label? m_vPoints;

    /// <summary>Shown while the stage lacks a star.</summary>
    public SceneObject? m_vLockSuppression;

    /// <summary>In the result window the player has already said what is to be sold.</summary>
    public KQ_CallLocaleType m_eCallLocaleType;

    private KQ_SuppressResultCtrl? m_vSuppressResultCTRL;
    private KQ_StagePrepareCtrl? m_vPrepareWindowCTRL;
    private KQ_StageDB? m_vStageDB;

    private bool IsPerfect => m_vStageDB?.a_eResult == KQ_StageResult.Perfect;

    private bool HasTickets => Account.a_iBoostSUPPRESSIONPoint >= m_lUseTicketQuantity;

    public void ResetSuppression(KQ_StagePrepareCtrl? vPrepareWindow, KQ_SuppressResultCtrl? vResultWindow)
    {
        (m_vPrepareWindowCTRL, m_vSuppressResultCTRL) = (vPrepareWindow, vResultWindow);
        m_vStageDB = Account.GetCharacterDB()?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID);
        var lPoints = m_lUseTicketQuantity * (m_vStageDB?.a_vStageData?.a_lUseAdventurePoint ?? 0);
        ShowPrice(m_vTEXT, m_lUseTicketQuantity, !HasTickets);
        ShowPrice(m_vPoints, lPoints, Account.a_lAdventurePoint < lPoints);
        m_vPoints.OrNull()?.Owner.SetActive(IsPerfect);
        m_vLockSuppression.OrNull()?.SetActive(!IsPerfect);
        UnLock();
    }

    public virtual void Lock() => m_vTrigger.Usable = false;

    public virtual void UnLock() => m_vTrigger.Usable = IsPerfect;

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
        }
        else if (IsPerfect && m_vSuppressResultCTRL.Exists())
        {
            Account.GetCharacterDB()!.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);
            if (m_eCallLocaleType == KQ_CallLocaleType.Result)
            {
                OnResponse();
            }
            else
            {
                vScreen.OpenSuppressionAutoSellSetPopupUI(
                    KQ_CallLocaleType.Prepare,
                    CreateEventDelegate(this, nameof(OnResponse))
                );
            }
        }
    }

    public void OnResponse() =>
        m_vPrepareWindowCTRL
            .OrNull()
            ?.RequestStart((int)m_lUseTicketQuantity, CreateEventDelegate(this, nameof(OnAPIComplete)));

    public void OnAPIComplete()
    {
        m_vSuppressResultCTRL.OrNull()?.Enable((int)m_lUseTicketQuantity);
        if (m_vPrepareWindowCTRL.OrNull() is not { } vWindow)
            return;

        vWindow.RememberBoosts();
        vWindow.ResetSuppressionCondition();
        vWindow.ResetLabels();
    }
}
