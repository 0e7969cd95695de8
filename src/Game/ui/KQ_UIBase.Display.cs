namespace Orvane.Game;

// The top bar and the server's announcements on menu screens, and small helpers for what screens show.
public partial class KQ_UIBase
{
    [TextKey]
    public const string m_strChemiKEY = "text_key_url_chemistry_explanation";

    // By KQ_ItemGradeType.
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

    /// <summary>The line that shows the server's announcements.</summary>
    public KQ_BMInfoMessageCtrl? m_vBMInfoCtrl;

    /// <summary>The objects that <see cref="HideMenu"/> hides.</summary>
    public SceneObject?[]? m_vHideMenu;

    /// <summary>Shown only while the menu is hidden.</summary>
    public SceneObject? m_vHideCamera;

    /// <summary>True for the kinds of units that have a gauge over their heads. By <see cref="KQ_UnitType"/>.</summary>
    public bool[]? m_useDynamicGauge;

    /// <summary>True if units can have speech bubbles.</summary>
    public bool m_useSpeechBubble = true;

    protected readonly List<KQ_HottimeCtrl> m_vHottimeCtrls = [];
    protected SceneObject? m_vResultCtrl;

    /// <summary>
    /// True once the chat has been hidden together with the menu. From then on, it is also shown together with the
    /// menu.
    /// </summary>
    protected bool m_bChatActive;

    public virtual KQ_TopMenuCtrl? a_vTopMenu => m_vTopMenu;

    public KQ_BMInfoMessageCtrl? a_vBMInfoCTRL
    {
        get => m_vBMInfoCtrl;
        set => m_vBMInfoCtrl = value;
    }

    /// <summary>Returns the sprite with the portrait of a class.</summary>
    public static string GetClassSprite(KQ_ClassType eClass) =>
        eClass switch
        {
            KQ_ClassType.burster => "ui_face_berserker",
            KQ_ClassType.saber => "ui_face_assassin",
            KQ_ClassType.blade => "ui_face_wizard",
            _ => "",
        };

    /// <summary>
    /// Returns the tag that colours the text after it in the colour of a grade. "[-]" ends the colour.
    /// </summary>
    public static string GetGradeColorCode(KQ_ItemGradeType eGrade) =>
        GradeColourCodes.ElementAtOrDefault((int)eGrade) ?? "";

    /// <summary>
    /// Splits the code of a web link into its parts. It has seven digits: one for the first part, and two for each of
    /// the other three. So 1020304 contains 1, 2, 3 and 4.
    /// </summary>
    public static OrderedDictionary<KQ_WebLinkDataType, int> GetWebLinkData(int iCode)
    {
        var dicParts = new OrderedDictionary<KQ_WebLinkDataType, int>();
        var iRest = iCode;

        // At first 1000000, so that the first part is the first digit. Then 10000, 100 and 1.
        var dDivisor = Math.Pow(10, iCode.ToString().Length - 1);
        for (var ePart = KQ_WebLinkDataType.category; ePart < KQ_WebLinkDataType.count; ePart++)
        {
            var iPart = (int)(iRest / dDivisor);
            dicParts[ePart] = iPart;
            iRest -= iPart * (int)dDivisor;
            dDivisor /= 100;
        }

        return dicParts;
    }

    /// <summary>Returns a duration as text, such as "1h2m5s".</summary>
    public static string GetTimeToFormat(int iSeconds) =>
        TextFormatter.DurationWithinDay(TimeSpan.FromSeconds(iSeconds));

    /// <summary>Returns the index of the town's button that shows this notice, or -1 if none does.</summary>
    public static int RTNotifyToIndex(KQ_RightTopNotify eNotify) =>
        eNotify switch
        {
            KQ_RightTopNotify.friend => 0,
            KQ_RightTopNotify.storagebox => 1,
            _ => -1,
        };

    /// <summary>Lets the number on a label count from one value to another. The caller starts this coroutine.</summary>
    /// <param name="fDuration">Seconds of the game's time.</param>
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
            // Decimal, because float and double are not exact for large amounts of gold.
            var dProgress = (decimal)(fElapsed / fDuration);
            var dShown = lStart + ((decimal)lGoal - lStart) * dProgress;
            ResetFormatKEY(vLabel, strKEY, (long)dShown);
            yield return null;
        }

        ResetFormatKEY(vLabel, strKEY, lGoal);
    }

    /// <summary>
    /// Hides the menu with the chat and all open windows, so that the whole screen shows a hero or a picture. Or shows
    /// them again.
    /// </summary>
    public virtual void HideMenu(bool bHide)
    {
        foreach (var vPart in m_vHideMenu ?? [])
            vPart.OrNull()?.SetActive(!bHide);

        m_vHideCamera.OrNull()?.SetActive(bHide);
        m_vResultCtrl.OrNull()?.SetActive(!bHide);
        m_vMissionCTRL.OrNull()?.Owner.SetActive(!bHide);
        m_vLetterBoxCTRL.OrNull()?.Owner.SetActive(!bHide);
        if (m_vChattingCTRL.OrNull()?.Owner is { } vChat)
            HideChat(vChat, bHide);
    }

    /// <summary>Hides the chat with the menu. Only a chat that was hidden here appears with the menu again.</summary>
    private void HideChat(SceneObject vChat, bool bHide)
    {
        if (bHide && vChat.Active)
            m_bChatActive = true;

        if (m_bChatActive)
            vChat.SetActive(!bHide);
    }

    public bool useDynamicGauge(KQ_UnitType eType) =>
        m_useDynamicGauge is { Length: <= (int)KQ_UnitType.Count } && m_useDynamicGauge.ElementAtOrDefault((int)eType);

    public bool useSpeechBubble() => m_useSpeechBubble;

    public void AddHotTimeCtrl(KQ_HottimeCtrl vCtrl) => m_vHottimeCtrls.Add(vCtrl);

    public void ResetMailIcon() =>
        a_vTopMenu.OrNull()?.SetNewObject(KQ_TopMenuCtrl.KQ_MenuObjects.Mail, KQ_MailMGR.a_inst.a_bNewMail);

    public void LinkChemi_URL() => a_vCurrentUI.OrNull()?.OpenURL(Localization.Get(m_strChemiKEY), vOnClose: null);

    /// <summary>
    /// Shows the server's announcements, without those that the player has closed. If the server sends none, the closed
    /// ones are forgotten, too.
    /// </summary>
    public void OnReceiveBMInfoMessage(CS_ADVERTISEMENT_ACK vRecord)
    {
        var vChat = KQ_ChattingMGR.a_inst;
        if (string.IsNullOrEmpty(vRecord.strAD))
            vChat.a_vBMDeleteLog.Clear();

        // The announcements are separated by backslashes.
        var vNotices = vRecord.strAD?.Split('\\', StringSplitOptions.RemoveEmptyEntries) ?? [];
        vChat.a_vBMInfoLog.Clear();
        vChat.a_vBMInfoLog.AddRange(vNotices.Where(strNotice => !vChat.a_vBMDeleteLog.Contains(strNotice)));
        CheckServerADMessage();
    }

    public virtual void CheckServerADMessage() => m_vBMInfoCtrl.OrNull()?.ResetMessageBox();
}
