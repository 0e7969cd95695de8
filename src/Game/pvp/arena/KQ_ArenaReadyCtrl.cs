namespace Orvane.Game;

/// <summary>
/// Popup at the start of a fight between two players. It waits for the opponent and then counts down to the start.
/// </summary>
public class KQ_ArenaReadyCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vMyNameLabel = null!,
        m_vMyLevelLabel = null!,
        m_vTargetNameLabel = null!,
        m_vTargetLevelLabel = null!;

    [Needed]
    public Sprite m_vMyFaceSprite = null!,
        m_vTargetFaceSprite = null!;

    [Needed]
    public Tween m_vTweenScale = null!,
        m_vTweenAlpha = null!,
        m_vTweenBackAlpha = null!;

    /// <summary>Says whether the opponent is a copy or a connected player.</summary>
    [Needed]
    public SceneObject m_vAILabel = null!,
        m_vTitle = null!;

    [Needed]
    public Label m_vNumber = null!;

    /// <summary>Closes the popup after the countdown.</summary>
    [Needed]
    public KQ_TimerCtrl m_vTimerCtrl = null!;

    /// <summary>Number from which the countdown starts.</summary>
    public float m_fMaxTime = 3;

    /// <summary>Time between two checks whether the opponent has arrived.</summary>
    private const float SecondsBetweenChecks = 0.3f;

    private KQ_CharacterCtrl? m_vTarget;

    /// <summary>Shows a number of the countdown, with a sound.</summary>
    /// <param name="iNumber">The number, or -1 to hide it.</param>
    public void ResetNumber(int iNumber)
    {
        m_vNumber.Owner.SetActive(iNumber >= 0);
        if (iNumber < 0)
            return;

        m_vNumber.SetFormat(PlainValueKey, iNumber);
        ResetTween();
        Sounds.Play(iNumber > 0 ? "ui_countdown" : "ui_fight");
    }

    public void ResetTween()
    {
        m_vTweenScale.Restart();
        m_vTweenAlpha.Restart();
    }

    public static void ResetFace(Sprite vFace, KQ_ClassType eClass)
    {
        vFace.SpriteName = KQ_UIBase.GetClassSprite(eClass);
        vFace.Owner.SetActive(true);
    }

    public void ResetMyInfo() =>
        ShowFighter(m_vMyNameLabel, m_vMyLevelLabel, m_vMyFaceSprite, Account.a_strNickName, Account.GetCharacterDB());

    public void ResetStateLabel()
    {
        m_vTitle.SetActive(Stage?.a_bUseNET == true);
        m_vAILabel.SetActive(Stage?.a_bUseNET == false);
        m_vTargetNameLabel.SetFormat("text_key_ui_waitting");
    }

    /// <summary>Shows the opponent and starts the countdown.</summary>
    public void ResetTargetInfo(KQ_CharacterCtrl vTarget)
    {
        ShowFighter(
            m_vTargetNameLabel,
            m_vTargetLevelLabel,
            m_vTargetFaceSprite,
            vTarget.a_strNickName,
            vTarget.a_vCharacterDB
        );
        Start(OnStartCount());
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_JoystickCtrl.a_bEnableKeyINPUT = false;
        ResetNumber(-1);
        ResetMyInfo();
        ResetStateLabel();
        Start(OnStartPickTarget());
    }

    protected override void OnDestroyed()
    {
        Stage?.a_vMainChar.OrNull()?.ResetAutoNavBASE(m_vTarget.OrNull());
        KQ_JoystickCtrl.a_bEnableKeyINPUT = true;
        base.OnDestroyed();
    }

    /// <summary>Shows name, level and picture of one of the two players.</summary>
    private static void ShowFighter(
        Label vName,
        Label vLevel,
        Sprite vFace,
        string strNickName,
        KQ_CharacterDB? vRecord
    )
    {
        vName.SetFormat(PlainValueKey, ColourTags.Escape(strNickName));
        vLevel.SetFormat("text_key_ui_format_level", vRecord?.a_iLevel ?? 1);
        ResetFace(vFace, (KQ_ClassType)(vRecord?.a_vClassData?.a_iID ?? 0));
    }

    /// <summary>
    /// Hides the health of bosses, and waits until the opponent has arrived. Then shows the opponent's health.
    /// </summary>
    private IEnumerator OnStartPickTarget()
    {
        Stage?.a_vGamePanel.OrNull()?.ResetUnitGauge(bShow: false);
        while (Stage.OrNull() is { } vStage)
        {
            yield return Wait.Seconds(SecondsBetweenChecks);
            var vTarget = vStage.GetArenaReadyChar(lMyID: Account.a_lSerialNO).OrNull();
            m_vTarget = vTarget;
            if (vTarget != null)
            {
                vStage.a_vGamePanel.OrNull()?.ResetRealtimeGauge(vTarget);
                ResetTargetInfo(vTarget);
                yield break;
            }
        }
    }

    /// <summary>Counts down to 0 and closes the popup.</summary>
    private IEnumerator OnStartCount()
    {
        for (int iNumber = (int)m_fMaxTime; iNumber >= 0; iNumber--)
        {
            // The first number also appears after a second. Until then, the popup only shows the two players.
            yield return Wait.Seconds(1);
            ResetNumber(iNumber);
        }

        // Fade the background out, and start the timer that closes the popup afterwards.
        m_vTweenBackAlpha.Enabled = true;
        m_vTimerCtrl.ResetTimer();
    }
}

/// <summary>Plays the sound that starts a fight without a countdown.</summary>
public class FightCall : KQ_SimpleComp
{
    public void Sound() => Sounds.Play("ui_fight");
}
