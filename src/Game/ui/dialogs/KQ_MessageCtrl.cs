namespace Orvane.Game;

/// <summary>
/// Shows the steps of one message group, a speaker and a text at a time. Show-once groups are remembered as seen.
/// </summary>
public class KQ_MessageCtrl : KQ_PauseCtrl
{
    private const int NoGroup = -1;

    /// <summary>Closes the popup.</summary>
    public KQ_GameObjCtrl? m_vGameObjCtrl;

    /// <summary>The step's title.</summary>
    public Label? m_lblTitle;

    /// <summary>The step's text.</summary>
    public Label? m_lblExplanation;

    /// <summary>Says which step of how many this is.</summary>
    public Label? m_lblStep;

    /// <summary>The speakers' pictures.</summary>
    public SceneObject?[]? m_vNPCs;

    /// <summary>The parent of the pictures and pointers that steps bring along.</summary>
    public SceneObject? m_vPrefabParent;

    private readonly List<KQ_TutorialStageSTEPs> m_vSTEPs = [];
    private Callback?[]? m_vEndingEvents;
    private KQ_JoystickCtrl? m_vJoyStickCtrl;
    private KQ_TutorialStageType m_eType = KQ_TutorialStageType.count;
    private int m_iExplantionCurrentSTEP;
    private int m_iCurrentMessageID = NoGroup;

    public KQ_TutorialStageType a_eTYPE
    {
        set => m_eType = value;
    }

    public KQ_JoystickCtrl? a_vJoyStickCtrl
    {
        set => m_vJoyStickCtrl = value;
    }

    /// <summary>Shows the group's first step. A missing group, or one that was seen, closes the popup.</summary>
    public void InitMessage(int iMessageGroupID)
    {
        if (ResetMessage(iMessageGroupID))
            ShowStep();
        else
            m_vGameObjCtrl.OrNull()?.DestroyUI();
    }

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
            var vObject = string.IsNullOrEmpty(vRow.a_strPrefab)
                ? null
                : vScreen.OrNull()?.AddDynamicUI(vRow.a_strPrefab, m_vPrefabParent);
            m_vSTEPs.Add(
                new KQ_TutorialStageSTEPs(vRow.a_strTitleKEY, vRow.a_strExplanationKEY, vRow.a_iNpcIndex, vObject)
            );
        }

        return true;
    }

    /// <summary>Whether the group may be shown. If so, it and no earlier one is what the end marks as seen.</summary>
    public bool CheckReuse(int iMessageID)
    {
        if (!KQ_MessageData.a_dicMessageDATA.TryGetValue(iMessageID, out var vRows) || vRows is not [var vFirst, ..])
            return false;

        var bShowOnce = !string.IsNullOrEmpty(vFirst.a_strConfigKEY);
        if (bShowOnce && vFirst.a_iReuse == 1)
            return false;

        m_iCurrentMessageID = bShowOnce ? iMessageID : NoGroup;
        return true;
    }

    public void ResetTitle(string strTitle) => ResetFormatKEY(m_lblTitle, m_strValueKEY, strTitle);

    public void ResetExplanationLabel(string strText) => ResetFormatKEY(m_lblExplanation, m_strValueKEY, strText);

    /// <summary>A negative index shows the first picture, one past the last shows none.</summary>
    public void ResetNPC(int iIndex) => m_vNPCs.ShowOnly(Math.Max(0, iIndex));

    public void ResetExplanationObject(SceneObject? vObject)
    {
        m_vSTEPs.ForEach(vStep => vStep.a_vExplanationOBJ.OrNull()?.SetActive(false));
        vObject.OrNull()?.SetActive(true);
    }

    public void DoNext()
    {
        if (m_iExplantionCurrentSTEP < m_vSTEPs.Count - 1)
        {
            m_iExplantionCurrentSTEP++;
            ShowStep();
            return;
        }

        UpdateReuse();
        m_vGameObjCtrl.OrNull()?.DestroyUI();
        if (m_eType == KQ_TutorialStageType.Tutorial_move)
            m_vJoyStickCtrl.OrNull()?.MoveHand();

        ExecDelegates(m_vEndingEvents);
    }

    public void UpdateReuse()
    {
        if (m_iCurrentMessageID >= 0)
            KQ_ResMGR.a_inst.SaveMessageReuse(m_iCurrentMessageID);
    }

    /// <summary>What runs after the last step. An empty list keeps the earlier one.</summary>
    public void EntryEndingEvents(Callback?[]? vEndingEvents)
    {
        if (vEndingEvents is { Length: > 0 })
            m_vEndingEvents = [.. vEndingEvents];
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();

        // The key stays down for the game, so that the hero obeys it as soon as the last step is gone.
        if (
            m_iExplantionCurrentSTEP < m_vSTEPs.Count
            && m_vSTEPs[m_iExplantionCurrentSTEP].a_vExplanationOBJ.OrNull()?.Get<TaughtKeys>() is { WentDown: true }
        )
        {
            DoNext();
        }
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
    }
}
