namespace Orvane.Game;

/// <summary>
/// Explains something in several steps. Each step has a title, a text and the picture of the person who speaks. Some
/// explanations are shown only once to each player.
/// </summary>
public class KQ_MessageCtrl : KQ_PauseCtrl
{
    private const int NoMessage = -1;

    /// <summary>Closes the popup.</summary>
    public KQ_GameObjCtrl? m_vGameObjCtrl;

    /// <summary>Shows the title of the step.</summary>
    public Label? m_lblTitle;

    /// <summary>Shows the text of the step.</summary>
    public Label? m_lblExplanation;

    /// <summary>Shows the number of the step, such as "2/3".</summary>
    public Label? m_lblStep;

    /// <summary>Caption of the button that shows the next step, or closes the popup after the last one.</summary>
    public LocalizedLabel? m_vNextCaption;

    /// <summary>Pictures of the people who speak. One of them is shown.</summary>
    public SceneObject?[]? m_vNPCs;

    /// <summary>The parent of the additional picture or arrow that a step can have.</summary>
    public SceneObject? m_vPrefabParent;

    private readonly List<KQ_TutorialStageSTEPs> m_vSTEPs = [];
    private Callback?[]? m_vEndingEvents;
    private KQ_JoystickCtrl? m_vJoyStickCtrl;
    private KQ_TutorialStageType m_eType = KQ_TutorialStageType.count;
    private int m_iExplantionCurrentSTEP;

    // The explanation that must not be shown again after this time, or NoMessage.
    private int m_iCurrentMessageID = NoMessage;

    private TaughtKeys? KeysOfStep =>
        m_vSTEPs.ElementAtOrDefault(m_iExplantionCurrentSTEP)?.a_vExplanationOBJ.OrNull()?.Get<TaughtKeys>();

    public KQ_TutorialStageType a_eTYPE
    {
        set => m_eType = value;
    }

    public KQ_JoystickCtrl? a_vJoyStickCtrl
    {
        set => m_vJoyStickCtrl = value;
    }

    /// <summary>
    /// Shows the first step of an explanation. Closes the popup if there is no such explanation, or if the player has
    /// seen it and it is shown only once.
    /// </summary>
    public void InitMessage(int iMessageGroupID)
    {
        if (ResetMessage(iMessageGroupID))
            ShowStep();
        else
            m_vGameObjCtrl.OrNull()?.DestroyUI();
    }

    /// <summary>Loads the steps of an explanation. Returns false if it may not be shown.</summary>
    public bool ResetMessage(int iMessageID)
    {
        if (!CheckReuse(iMessageID))
            return false;

        var vScreen = KQ_UIBase.a_vCurrentUI;
        m_vSTEPs.ForEach(vStep => vScreen.OrNull()?.DestroyUI(vStep.a_vExplanationOBJ));
        m_vSTEPs.Clear();
        m_iExplantionCurrentSTEP = 0;
        foreach (var vRow in KQ_MessageData.a_dicMessageDATA[iMessageID])
        {
            SceneObject? vPicture = null;
            if (!string.IsNullOrEmpty(vRow.a_strPrefab))
                vPicture = vScreen.OrNull()?.AddDynamicUI(vRow.a_strPrefab, m_vPrefabParent);

            m_vSTEPs.Add(
                new KQ_TutorialStageSTEPs(vRow.a_strTitleKEY, vRow.a_strExplanationKEY, vRow.a_iNpcIndex, vPicture)
            );
        }

        return true;
    }

    /// <summary>
    /// Returns true if an explanation may be shown. Those with a key in the settings file are shown only once. This
    /// method also remembers which of them <see cref="UpdateReuse"/> has to mark as seen when the player closes it.
    /// </summary>
    public bool CheckReuse(int iMessageID)
    {
        if (KQ_MessageData.a_dicMessageDATA.GetValueOrDefault(iMessageID) is not [var vFirstStep, ..])
            return false;

        const int iSeen = 1;
        var bShowOnce = !string.IsNullOrEmpty(vFirstStep.a_strConfigKEY);
        if (bShowOnce && vFirstStep.a_iReuse == iSeen)
            return false;

        m_iCurrentMessageID = bShowOnce ? iMessageID : NoMessage;
        return true;
    }

    public void ResetTitle(string strTitle) => ResetFormatKEY(m_lblTitle, PlainValueKey, strTitle);

    public void ResetExplanationLabel(string strText) => ResetFormatKEY(m_lblExplanation, PlainValueKey, strText);

    /// <summary>
    /// Shows the picture of the person who speaks. A negative index shows the first one, and an index behind the last
    /// none.
    /// </summary>
    public void ResetNPC(int iIndex) => m_vNPCs.ShowOnly(Math.Max(0, iIndex));

    public void ResetExplanationObject(SceneObject? vObject)
    {
        m_vSTEPs.ForEach(vStep => vStep.a_vExplanationOBJ.OrNull()?.SetActive(false));
        vObject.OrNull()?.SetActive(true);
    }

    /// <summary>Shows the next step. After the last one, closes the popup and runs the ending events.</summary>
    public void DoNext()
    {
        if (m_iExplantionCurrentSTEP < m_vSTEPs.Count - 1)
        {
            m_iExplantionCurrentSTEP++;
            ShowStep();
            return;
        }

        UpdateReuse(); // Marks the explanation as seen.
        m_vGameObjCtrl.OrNull()?.DestroyUI();

        // Now the player has to walk, so a hand shows how to use the joystick.
        if (m_eType == KQ_TutorialStageType.Tutorial_move)
            m_vJoyStickCtrl.OrNull()?.MoveHand();

        ExecDelegates(m_vEndingEvents);
    }

    /// <summary>Marks the explanation as seen, if it is shown only once.</summary>
    public void UpdateReuse()
    {
        if (m_iCurrentMessageID >= 0)
            KQ_ResMGR.a_inst.SaveMessageReuse(m_iCurrentMessageID);
    }

    /// <summary>Sets what runs after the last step. An empty list changes nothing.</summary>
    public void EntryEndingEvents(Callback?[]? vEndingEvents)
    {
        if (vEndingEvents is { Length: > 0 })
            m_vEndingEvents = [.. vEndingEvents];
    }

    /// <summary>
    /// Called when the player clicks beside the text. If the step teaches to attack with the mouse, the click is for an
    /// enemy behind the popup. Fingers attack only with the button on the screen.
    /// </summary>
    public void OnVeilClick()
    {
        if (!Input.IsUsingTouch && KeysOfStep is { } vKeys && vKeys.Keys.Contains(Key.MouseLeft))
            ContinueAndPress(Key.MouseLeft);
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // The base class switches OnFrame off.
        Enabled = true;
    }

    /// <summary>
    /// Continues with the next step when the player has pressed the key that the current step teaches.
    /// </summary>
    protected override void OnFrame()
    {
        base.OnFrame();

        // If the player has moved the gamepad's stick instead, this finds no key.
        if (KeysOfStep is { WentDown: true } vKeys)
            ContinueAndPress(Array.Find(vKeys.Keys, Input.WasPressed));
    }

    /// <summary>
    /// Continues with the next step. The paused fight has missed the key, so the key is pressed again for it.
    /// </summary>
    private void ContinueAndPress(Key eKey)
    {
        DoNext();
        if (eKey != Key.None)
            Stage.OrNull()?.Start(PressInFight(eKey));
    }

    /// <summary>
    /// Presses the key again when the buttons of the fight are back. They could not react yet, and the player may have
    /// released the key already.
    /// </summary>
    private static IEnumerator PressInFight(Key eKey)
    {
        yield return null;
        yield return null;
        var isHeld = Input.IsHeld(eKey);
        InputQueue.Current.KeyDown(eKey);
        if (!isHeld)
            InputQueue.Current.KeyUp(eKey);
    }

    private void ShowStep()
    {
        var vStep = m_vSTEPs[m_iExplantionCurrentSTEP];
        ResetTitle(vStep.a_strTitle);
        ResetExplanationLabel(vStep.a_strExplanation);
        ResetNPC(vStep.a_iNpc);
        ResetExplanationObject(vStep.a_vExplanationOBJ);
        ResetFormatKEY(m_lblStep, "text_key_ui_format_val_per_val", m_iExplantionCurrentSTEP + 1, m_vSTEPs.Count);
        m_lblStep.OrNull()?.Owner.SetActive(m_vSTEPs.Count > 1);

        var bIsLastStep = m_iExplantionCurrentSTEP == m_vSTEPs.Count - 1;
        ResetLocalizeKEY(m_vNextCaption, bIsLastStep ? "text_key_ui_ok" : "text_key_ui_next");
    }
}
