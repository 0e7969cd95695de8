namespace Orvane.Game;

/// <summary>Holds a live fight until the opponent is there, and counts it in.</summary>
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

    [Needed]
    public SceneObject m_vAILabel = null!,
        m_vTitle = null!;

    [Needed]
    public Label m_vNumber = null!;

    /// <summary>Takes the popup away, from the end of the countdown.</summary>
    [Needed]
    public KQ_TimerCtrl m_vTimerCtrl = null!;

    public float m_fMaxTime = 3;

    private const float SecondsBetweenLooks = 0.3f;

    private KQ_CharacterCtrl? m_vTarget;

    /// <param name="iNumber">Below 0 for none.</param>
    public void ResetNumber(int iNumber)
    {
        m_vNumber.Owner.SetActive(iNumber >= 0);
        if (iNumber < 0)
            return;

        m_vNumber.SetFormat(m_strValueKEY, iNumber);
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
        ShowSide(m_vMyNameLabel, m_vMyLevelLabel, m_vMyFaceSprite, Account.a_strNickName, Account.GetCharacterDB());

    public void ResetStateLabel()
    {
        m_vTitle.SetActive(Stage?.a_bUseNET == true);
        m_vAILabel.SetActive(Stage?.a_bUseNET == false);
        m_vTargetNameLabel.SetFormat("text_key_ui_waitting");
    }

    public void ResetTargetInfo(KQ_CharacterCtrl vTarget)
    {
        ShowSide(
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

    private static void ShowSide(Label vName, Label vLevel, Sprite vFace, string strNickName, KQ_CharacterDB? vRecord)
    {
        vName.SetFormat(m_strValueKEY, ColourTags.Escape(strNickName));
        vLevel.SetFormat("text_key_ui_format_level", vRecord?.a_iLevel ?? 1);
        ResetFace(vFace, (KQ_ClassType)(vRecord?.a_vClassData?.a_iID ?? 0));
    }

    private IEnumerator OnStartPickTarget()
    {
        Stage?.a_vGamePanel.OrNull()?.ResetUnitGauge(false);
        while (Stage.OrNull() is { } vStage)
        {
            yield return Wait.Seconds(SecondsBetweenLooks);
            if ((m_vTarget = vStage.GetArenaReadyChar(Account.a_lSerialNO)).OrNull() is { } vTarget)
            {
                vStage.a_vGamePanel.OrNull()?.ResetRealtimeGauge(vTarget);
                vStage.KeepInView(vTarget);
                ResetTargetInfo(vTarget);
                yield break;
            }
        }
    }

    private IEnumerator OnStartCount()
    {
        for (var iNumber = (int)m_fMaxTime; iNumber >= 0; iNumber--)
        {
            yield return Wait.Seconds(1);
            ResetNumber(iNumber);
        }

        // The wait for the opponent is no part of the fight's time.
        Stage?.a_vGamePanel.OrNull()?.ResetTimer();
        m_vTweenBackAlpha.Enabled = true;
        m_vTimerCtrl.ResetTimer();
    }
}

/// <summary>Sounds the start of a fight that has no countdown.</summary>
public class FightCall : KQ_SimpleComp
{
    public void Sound() => Sounds.Play("ui_fight");
}
