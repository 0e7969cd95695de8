namespace Orvane.Game;

// Small helpers for what screens show, and the top bar and ticker of menu screens.
public partial class KQ_UIBase
{
    [TextKey]
    public const string m_strChemiKEY = "text_key_url_chemistry_explanation";

    private static readonly string[] GradeColourCodes =
    [
        "[9DD6FFFF]",
        "[54FF80FF]",
        "[185DFFFF]",
        "[00FFE9FF]",
        "[C134FFFF]",
        "[FFEB00FF]",
        "[FF7900FF]",
        "[FF0000FF]",
    ];

    /// <summary>The top bar of a menu screen.</summary>
    public KQ_TopMenuCtrl? m_vTopMenu;

    /// <summary>The ticker of server notices.</summary>
    public KQ_BMInfoMessageCtrl? m_vBMInfoCtrl;

    /// <summary>What <see cref="HideMenu"/> hides.</summary>
    public SceneObject?[]? m_vHideMenu;

    /// <summary>What is shown only while the menu is hidden.</summary>
    public SceneObject? m_vHideCamera;

    /// <summary>Whether units get a gauge over their head, by <see cref="KQ_UnitType"/>.</summary>
    public bool[]? m_useDynamicGauge;

    /// <summary>Whether units get speech bubbles.</summary>
    public bool m_useSpeechBubble = true;

    protected readonly List<KQ_HottimeCtrl> m_vHottimeCtrls = [];
    protected SceneObject? m_vResultCtrl;

    /// <summary>The chat has once been hidden with the menu; from then on it comes and goes with it.</summary>
    protected bool m_bChatActive;

    public virtual KQ_TopMenuCtrl? a_vTopMenu => m_vTopMenu;

    public KQ_BMInfoMessageCtrl? a_vBMInfoCTRL
    {
        get => m_vBMInfoCtrl;
        set => m_vBMInfoCtrl = value;
    }

    public static string GetClassSprite(KQ_ClassType eClass) =>
        eClass switch
        {
            KQ_ClassType.burster => "ui_face_berserker",
            KQ_ClassType.saber => "ui_face_assassin",
            KQ_ClassType.blade => "ui_face_wizard",
            _ => "",
        };

    /// <summary>The tag that opens the grade's colour in a text; "[-]" closes it.</summary>
    public static string GetGradeColorCode(KQ_ItemGradeType eGrade) =>
        GradeColourCodes.ElementAtOrDefault((int)eGrade) ?? "";

    /// <summary>Splits a seven-digit code into its first digit and the three pairs that follow.</summary>
    public static OrderedDictionary<KQ_WebLinkDataType, int> GetWebLinkData(int iCode)
    {
        var dicParts = new OrderedDictionary<KQ_WebLinkDataType, int>();
        var dPlace = Math.Pow(10, iCode.ToString().Length - 1);
        for (var ePart = KQ_WebLinkDataType.category; ePart < KQ_WebLinkDataType.count; ePart++)
        {
            dicParts[ePart] = (int)(iCode / dPlace);
            iCode -= dicParts[ePart] * (int)dPlace;
            dPlace /= 100;
        }

        return dicParts;
    }

    public static string GetTimeToFormat(int iSeconds) => TextFormatter.SpanInDay(TimeSpan.FromSeconds(iSeconds));

    public static int RTNotifyToIndex(KQ_RightTopNotify eNotify) =>
        eNotify switch
        {
            KQ_RightTopNotify.friend => 0,
            KQ_RightTopNotify.storagebox => 1,
            _ => -1,
        };

    /// <summary>Counts a label from one value to another in so many scaled seconds. The caller starts it.</summary>
    public IEnumerator OnRealtimeChangeLabelValue(
        Label? vLabel,
        string strKEY,
        long lStart,
        long lGoal,
        float fDuration
    )
    {
        for (var fElapsed = Time.Delta; fDuration > 0 && fElapsed <= fDuration; fElapsed += Time.Delta)
        {
            // Wealth has more digits than binary fractions keep.
            var dShown = lStart + ((decimal)lGoal - lStart) * (decimal)(fElapsed / fDuration);
            ResetFormatKEY(vLabel, strKEY, (long)dShown);
            yield return null;
        }

        ResetFormatKEY(vLabel, strKEY, lGoal);
    }

    /// <summary>Clears the screen for a full view of something, and brings the menu back.</summary>
    public virtual void HideMenu(bool bHide)
    {
        foreach (var vOBJ in m_vHideMenu ?? [])
            vOBJ.OrNull()?.SetActive(!bHide);

        m_vHideCamera.OrNull()?.SetActive(bHide);
        m_vResultCtrl.OrNull()?.SetActive(!bHide);
        m_vMissionCTRL.OrNull()?.Owner.SetActive(!bHide);
        m_vLetterBoxCTRL.OrNull()?.Owner.SetActive(!bHide);

        if (m_vChattingCTRL.OrNull()?.Owner is { } vChat)
        {
            m_bChatActive |= bHide && vChat.Active;
            if (m_bChatActive)
                vChat.SetActive(!bHide);
        }
    }

    public bool useDynamicGauge(KQ_UnitType eType) =>
        m_useDynamicGauge is { Length: <= (int)KQ_UnitType.Count } && m_useDynamicGauge.ElementAtOrDefault((int)eType);

    public bool useSpeechBubble() => m_useSpeechBubble;

    public void AddHotTimeCtrl(KQ_HottimeCtrl vCtrl) => m_vHottimeCtrls.Add(vCtrl);

    public void ResetMailIcon() =>
        a_vTopMenu.OrNull()?.SetNewObject(KQ_TopMenuCtrl.KQ_MenuObjects.Mail, KQ_MailMGR.a_inst.a_bNewMail);

    public void LinkChemi_URL() => a_vCurrentUI.OrNull()?.OpenURL(Localization.Get(m_strChemiKEY), null);

    /// <summary>
    /// Takes the server's notices, which backslashes separate. None at all also forgets which were dismissed.
    /// </summary>
    public void OnReceiveBMInfoMessage(CS_ADVERTISEMENT_ACK vRecord)
    {
        var vChat = KQ_ChattingMGR.a_inst;
        if (string.IsNullOrEmpty(vRecord.strAD))
            vChat.a_vBMDeleteLog.Clear();

        var vNotices = vRecord.strAD?.Split('\\', StringSplitOptions.RemoveEmptyEntries) ?? [];
        vChat.a_vBMInfoLog.Clear();
        vChat.a_vBMInfoLog.AddRange(vNotices.Where(strNotice => !vChat.a_vBMDeleteLog.Contains(strNotice)));
        CheckServerADMessage();
    }

    public virtual void CheckServerADMessage() => m_vBMInfoCtrl.OrNull()?.ResetMessageBox();
}
