namespace Orvane.Game;

/// <summary>
/// Leads the player through the steps of a tutorial on one screen. Each step shows a message, or points at a spot on
/// the screen and explains it there.
/// </summary>
public partial class KQ_TutorialCtrl : KQ_SimpleComp
{
    /// <summary>Spots at which the steps point. The index is the column "iROOT" of a step.</summary>
    [Needed]
    public TutorialSpot[] m_vTutorial = [];

    /// <summary>Spot that leads to the town.</summary>
    [Needed]
    public TutorialSpot m_vGotoSquareUI = null!;

    /// <summary>Message that sends the player to the town.</summary>
    public int m_iGotoSquareMsgID;

    [Needed]
    public TutorialVeil m_vVeil = null!;

    private KQ_TutorialTYPE m_eTYPE = KQ_TutorialTYPE.Count;

    // All steps of the tutorial, the index of the current one, and that of the last one on this screen.
    private KQ_TutorialData[] m_vDATA = [];
    private int m_iINDEX;
    private int m_iPAUSE = -1;

    // True after the free action of this tutorial was used.
    private bool m_bTreated;

    /// <summary>The spot that the player should click. Null while a message is shown.</summary>
    public TutorialSpot? a_vSpot { get; private set; }

    private KQ_TutorialData? Step => m_vDATA.ElementAtOrDefault(m_iINDEX);

    private TutorialSpot? StepSpot => Step == null ? null : m_vTutorial.At(Step.a_iROOT).OrNull();

    /// <summary>Returns true if the player's next action is free, because this tutorial asks for it.</summary>
    public bool Treats(KQ_TutorialTYPE eTYPE) => !m_bTreated && m_eTYPE == eTYPE;

    /// <summary>Starts the tutorial at a step.</summary>
    /// <param name="iPAUSE">Index of the last step on this screen. -1 for all steps to the end.</param>
    public void ResetTutorialCtrl(KQ_TutorialTYPE eTYPE, KQ_TutorialData[] vDATA, int iINDEX, int iPAUSE)
    {
        m_eTYPE = eTYPE;
        m_vDATA = vDATA;
        m_iINDEX = iINDEX;
        m_iPAUSE = iPAUSE;
        InitSKILLs();
        ResetMessage();
    }

    /// <summary>
    /// Goes to the next step. After the last step on this screen, the tutorial closes. After the last step of all, it
    /// is also marked as finished.
    /// </summary>
    public void OnNEXT()
    {
        if (Owner.IsPendingDestroy || Step == null)
            return;

        var iLastOnScreen = m_iPAUSE;
        var bWasLastOnScreen = m_iINDEX == iLastOnScreen;
        m_iINDEX++;

        // Step is now the next one, or null if there is none.
        var bIsFinished = Step == null;
        if (!bWasLastOnScreen && !bIsFinished)
        {
            ResetMessage();
            return;
        }

        if (bIsFinished)
        {
            KQ_TutorialMGR.a_inst.FinishTutorial(m_eTYPE);
            Account.Start(Account.DoAPI_LESSON_LEARNED(m_eTYPE));
        }

        Close();
    }

    /// <summary>
    /// Points at the spot of the current step. If there is none, the tutorial closes, and begins again another time.
    /// </summary>
    public void DoTutorialSTART()
    {
        if (StepSpot is { } vSpot)
            SwitchExplainOBJ(vSpot);
        else
            Close();
    }

    /// <summary>Leads the player to the town.</summary>
    public void DoGotoSQUARE() => SwitchExplainOBJ(m_vGotoSquareUI);

    /// <summary>Points at a spot without explaining it.</summary>
    public void SwitchExplainOBJ(TutorialSpot vSpot) => PointAt(vSpot, vExplanation: null);

    /// <summary>Runs when the player clicks the highlighted spot.</summary>
    public void OnHoleClick()
    {
        if (a_vSpot.OrNull() is { Clicked.Count: > 0 } vSpot)
            vSpot.Clicked.Run();
        else
            OnVeilClick();
    }

    /// <summary>Runs when the player clicks anywhere. Goes on if the spot is only explained.</summary>
    public void OnVeilClick()
    {
        if (a_vSpot.OrNull() is { Clicked.Count: 0 })
            OnNEXT();
    }

    /// <summary>Shows only this spot. With null, all spots and the dark veil are hidden.</summary>
    private void ShowSpot(TutorialSpot? vSpot)
    {
        a_vSpot.OrNull()?.Owner.SetActive(false);
        a_vSpot = vSpot;
        a_vSpot.OrNull()?.Owner.SetActive(true);
        m_vVeil.Owner.SetActive(vSpot != null);
    }

    /// <summary>Points at a spot and runs its first actions.</summary>
    /// <param name="vExplanation">Text that is shown beside the spot, or null.</param>
    private void PointAt(TutorialSpot vSpot, KQ_MessageData? vExplanation)
    {
        ShowSpot(vSpot);
        m_vVeil.Follow(vSpot, vExplanation);

        // This must come last, because these actions may already go on to the next step.
        vSpot.Begun.Run();
    }

    /// <summary>
    /// Shows the current step. If its text has one page and is about something on the screen, the text is shown there,
    /// so that one click is enough. Otherwise, a message shows the text first, and then the step points at its spot.
    /// </summary>
    private void ResetMessage()
    {
        ShowSpot(null);
        var iMsgID = Step?.a_iMsgID ?? m_iGotoSquareMsgID;
        var vPages = KQ_MessageData.a_dicMessageDATA.GetValueOrDefault(iMsgID);
        if (StepSpot is { IsOnScreen: true } vSpot && vPages is { Count: 1 })
        {
            PointAt(vSpot, vPages[0]);
            return;
        }

        // Without a message, the step points at its spot at once.
        var bIsOpen = OpenMessage(iMsgID);
        if (!bIsOpen)
            DoTutorialSTART();
    }

    /// <summary>
    /// Opens the popup with a step's message. The step goes on when the player closes it. Returns false if the step has
    /// no message, or if the message is shown only once and the player has already seen it.
    /// </summary>
    private bool OpenMessage(int iMsgID)
    {
        // The popup must be open before it can say whether there is a message to show.
        var vPopup = CurrentScreen?.CheckMsgCtrl();
        if (!vPopup.Exists())
            return false;

        var bCanShow = vPopup.CheckReuse(iMsgID);
        if (!bCanShow)
        {
            CurrentScreen?.DestroyUI(vPopup.Owner);
            return false;
        }

        vPopup.InitMessage(iMsgID);
        var strNext = Step == null ? nameof(DoGotoSQUARE) : nameof(DoTutorialSTART);
        vPopup.EntryEndingEvents([CreateEventDelegate(this, strNext)]);
        return true;
    }

    /// <summary>Closes the tutorial. The screen may open other popups at once.</summary>
    private void Close()
    {
        KQ_TutorialMGR.a_inst.m_vTutorialCTRL = null;
        CurrentScreen?.CloseUI(Owner);
    }
}
