namespace Orvane.Game;

/// <summary>
/// Leads the player through the steps of one tutorial on one screen: each is a message, or a spot with words beside it.
/// </summary>
public partial class KQ_TutorialCtrl : KQ_SimpleComp
{
    /// <summary>By a step's "iROOT".</summary>
    [Needed]
    public TutorialSpot[] m_vTutorial = [];

    [Needed]
    public TutorialVeil m_vVeil = null!;

    private KQ_TutorialTYPE m_eTYPE = KQ_TutorialTYPE.Count;
    private KQ_TutorialData[] m_vDATA = [];
    private int m_iINDEX;
    private int m_iPAUSE = -1;
    private bool m_bTreated;

    /// <summary>The spot that waits for its click; none while a message is shown.</summary>
    public TutorialSpot? a_vSpot { get; private set; }

    private KQ_TutorialData? Step => m_vDATA.ElementAtOrDefault(m_iINDEX);

    private TutorialSpot? StepSpot => Step == null ? null : m_vTutorial.At(Step.a_iROOT).OrNull();

    public bool Treats(KQ_TutorialTYPE eTYPE) => !m_bTreated && m_eTYPE == eTYPE;

    /// <param name="iPAUSE">The last step on this screen; below the first one, the tutorial runs to its end.</param>
    public void ResetTutorialCtrl(KQ_TutorialTYPE eTYPE, KQ_TutorialData[] vDATA, int iINDEX, int iPAUSE)
    {
        (m_eTYPE, m_vDATA, m_iINDEX, m_iPAUSE) = (eTYPE, vDATA, iINDEX, iPAUSE);
        InitSKILLs();
        ResetMessage();
    }

    public void OnNEXT()
    {
        if (Owner.IsPendingDestroy || Step == null)
            return;

        if (m_iINDEX++ != m_iPAUSE && Step != null)
        {
            ResetMessage();
            return;
        }

        if (Step == null)
        {
            KQ_TutorialMGR.a_inst.FinishTutorial(m_eTYPE);
            Account.Start(Account.DoAPI_LESSON_LEARNED(m_eTYPE));
        }

        CurrentScreen?.CloseUI(Owner);
    }

    /// <summary>Shows the step's spot. Without one the tutorial ends, to be offered again.</summary>
    public void DoTutorialSTART()
    {
        if (StepSpot is { } vSpot)
            SwitchExplainOBJ(vSpot);
        else
            CurrentScreen?.CloseUI(Owner);
    }

    public void SwitchExplainOBJ(TutorialSpot vSpot) => PointAt(vSpot, null);

    public void OnHoleClick()
    {
        if (a_vSpot.OrNull() is { Clicked.Count: > 0 } vSpot)
            vSpot.Clicked.Run();
        else
            OnVeilClick();
    }

    public void OnVeilClick()
    {
        if (a_vSpot.OrNull() is { Clicked.Count: 0 })
            OnNEXT();
    }

    private void Show(TutorialSpot? vSpot)
    {
        a_vSpot.OrNull()?.Owner.SetActive(false);
        a_vSpot = vSpot;
        a_vSpot.OrNull()?.Owner.SetActive(true);
        m_vVeil.Owner.SetActive(vSpot != null);
    }

    // What begins a spot may already lead on to the next one.
    private void PointAt(TutorialSpot vSpot, KQ_MessageData? vLesson)
    {
        Show(vSpot);
        m_vVeil.Follow(vSpot, vLesson);
        vSpot.Begun.Run();
    }

    private void ResetMessage()
    {
        Show(null);
        var iMsgID = Step?.a_iMsgID ?? 0;

        // What there is to see or to press is explained where it is, so that a step takes one press.
        if (
            StepSpot is { IsPlace: true } vSight
            && KQ_MessageData.a_dicMessageDATA.GetValueOrDefault(iMsgID) is [var vLesson]
        )
        {
            PointAt(vSight, vLesson);
            return;
        }

        var vMessage = CurrentScreen?.CheckMsgCtrl();
        if (vMessage.Exists() && vMessage.CheckReuse(iMsgID))
        {
            vMessage.InitMessage(iMsgID);
            vMessage.EntryEndingEvents([CreateEventDelegate(this, nameof(DoTutorialSTART))]);
            return;
        }

        // Nothing would ever end a message that is not there.
        CurrentScreen?.DestroyUI(vMessage.OrNull()?.Owner);
        DoTutorialSTART();
    }
}
