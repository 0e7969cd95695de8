using System.Collections.Frozen;

namespace Orvane.Game;

// The game asks for states, the request of the highest priority goes to the animator, and what that really plays is
// read back. The active state is the one being entered and decides what may start; the lazy one lags through a fade and
// ends skills.
public partial class KQ_AnimatableUnit
{
    public const int m_iAnimNone = -1,
        m_iAnimIdle = 0,
        m_iAnimMove = 1,
        m_iAnimDash = 2,
        m_iAnimDodge = 10,
        m_iAnimEmote = 50;
    public const int m_iAnimSpawn = 100,
        m_iAnimUI = 110,
        m_iAnimUISit = 120,
        m_iAnimUIEnter = 130,
        m_iAnimUIExit = 140;
    public const int m_iAnimUIAction = 150,
        m_iAnimUISitAction = 160;
    public const int m_iAnimAttack = 200,
        m_iAnimGrab = 210,
        m_iAnimSkill = 220;
    public const int m_iAnimHit = 300,
        m_iAnimDoHit = 301,
        m_iAnimPowerHit = 305,
        m_iAnimDoPowerHit = 306,
        m_iAnimGrabHit = 310;
    public const int m_iAnimDie = 400,
        m_iAnimFall = 405,
        m_iAnimDead = 410;

    /// <summary>The animation that ends any other. As a spawn animation it means none.</summary>
    public const int m_iAnimCancel = 500;

    /// <summary>Keeps the blend that is set.</summary>
    public const int m_iBlendNone = -1;

    /// <summary>Whatever interrupts the clip that would let him go, nobody is held down for longer.</summary>
    private const float LongestBlock = 2.5f;

    private static readonly int m_iParamAnimState = NameHash.Of("m_iAnimState");
    private static readonly int m_iParamBlend = NameHash.Of("m_fBlend");
    private static readonly int m_iParamBlock = NameHash.Of("m_bBlock");

    private static readonly FrozenDictionary<int, int> m_dicAnimPriority = new (int Priority, int[] States)[]
    {
        (0, [m_iAnimNone, m_iAnimIdle, m_iAnimMove, m_iAnimDash]),
        (10, [m_iAnimEmote]),
        (15, [m_iAnimHit, m_iAnimDoHit]),
        (20, [m_iAnimAttack]),
        (25, [m_iAnimPowerHit, m_iAnimDoPowerHit]),
        (30, [m_iAnimSkill]),
        (50, [m_iAnimGrab, m_iAnimGrabHit]),
        (
            70,
            [m_iAnimSpawn, m_iAnimUI, m_iAnimUISit, m_iAnimUIEnter, m_iAnimUIExit, m_iAnimUIAction, m_iAnimUISitAction]
        ),
        (80, [m_iAnimCancel]),
        (85, [m_iAnimDodge]),
        (90, [m_iAnimDie]),
        (95, [m_iAnimFall]),
        (100, [m_iAnimDead]),
    }
        .SelectMany(vRow => vRow.States, (vRow, iState) => KeyValuePair.Create(iState, vRow.Priority))
        .ToFrozenDictionary();

    private static readonly FrozenDictionary<int, int> m_dicAnimState = m_dicAnimPriority.Keys.ToFrozenDictionary(
        iState => NameHash.Of(iState.ToString())
    );

    protected int m_iActiveAnimState = m_iAnimNone;
    protected int m_iLazeAnimState = m_iAnimNone;

    /// <summary>The best request of this frame.</summary>
    protected int m_iCurAnimState = m_iAnimNone;

    protected Animator? m_vAnimator;

    private int m_iCurBlend;
    private bool m_bCurBlock;
    private float m_fBlockedUntil;
    private bool m_bIsSpawnANI = true;

    public int a_iActiveAnimState => m_iActiveAnimState;

    public int a_iLazeAnimState => m_iLazeAnimState;

    /// <summary>None while it is switched off: then nothing is written, and the states stay as they were.</summary>
    protected Animator? RunningAnimator => m_vAnimator.OrNull() is { Enabled: true } ? m_vAnimator : null;

    /// <summary>Asks for a state. False when it plays already, or something more important has the floor.</summary>
    public virtual bool ResetAnimation(int iAnimState, int iBlend)
    {
        if (iAnimState == m_iActiveAnimState || GetAnimPriority(iAnimState) < GetAnimPriority(m_iCurAnimState))
            return false;

        m_iCurAnimState = iAnimState;
        if (iBlend != m_iBlendNone)
            m_iCurBlend = iBlend;

        return true;
    }

    /// <summary>Near an edge a blow outranks death, so that it can carry the unit over first.</summary>
    public virtual int GetAnimPriority(int iAnimState) =>
        iAnimState switch
        {
            m_iAnimHit or m_iAnimDoHit or m_iAnimPowerHit or m_iAnimDoPowerHit when CanFall() => m_dicAnimPriority[
                m_iAnimDie
            ] + 1,
            m_iAnimGrabHit when ForceGrabHIT() || CanFall() => m_dicAnimPriority[m_iAnimDie] + 2,
            _ => m_dicAnimPriority.GetValueOrDefault(iAnimState),
        };

    public virtual bool ForceGrabHIT() => false;

    public virtual int GetAnimStateFromTag(int iTag) => m_dicAnimState.GetValueOrDefault(iTag, m_iAnimNone);

    internal bool IsRunning => GetCurrentAnimState() is m_iAnimMove or m_iAnimDash;

    public virtual int GetCurrentAnimState() =>
        RunningAnimator.OrNull() is { } vAnimator ? GetAnimStateFromTag(vAnimator.CurrentTag) : m_iLazeAnimState;

    public virtual int GetNextAnimState() =>
        RunningAnimator.OrNull() is { } vAnimator ? GetAnimStateFromTag(vAnimator.NextTag) : m_iActiveAnimState;

    // The animator alone remembers what was written, since it forgets it whenever its object is deactivated.
    public virtual void SetAnimState(int iAnimState) => RunningAnimator.OrNull()?.SetInt(m_iParamAnimState, iAnimState);

    public virtual void SetBlend(int iBlend) => RunningAnimator.OrNull()?.SetFloat(m_iParamBlend, iBlend);

    public virtual void SetBlock(bool bBlock) => RunningAnimator.OrNull()?.SetBool(m_iParamBlock, bBlock);

    public virtual void UpdateActiveAnimState()
    {
        var iLaze = GetCurrentAnimState();
        var iActive = GetNextAnimState() is not m_iAnimNone and var iNext ? iNext : iLaze;
        if (iActive != m_iActiveAnimState)
        {
            OnChangeActiveAnimState(iActive);
            m_iActiveAnimState = iActive;
        }

        if (iLaze != m_iLazeAnimState)
        {
            OnChangeLazeAnimState(iLaze);
            m_iLazeAnimState = iLaze;
        }

        m_iCurAnimState = m_iActiveAnimState;
    }

    /// <summary>The field still holds the state that is left.</summary>
    public virtual void OnChangeActiveAnimState(int iActiveAnimState)
    {
        if (m_iActiveAnimState != m_iAnimNone || iActiveAnimState == m_iAnimIdle)
            m_bIsSpawnANI = false;

        // A skill that cuts a basic blow short is the active one already, and has only just begun.
        if (IsSkillState(m_iActiveAnimState) && m_vActiveSkill?.GetAnimState() != iActiveAnimState)
            OnEndSKILL();

        // Only a blow that has played out leaves its chain open: breaking blows off must not bring them faster.
        if (iActiveAnimState is not (m_iAnimIdle or m_iAnimMove or m_iAnimDash))
            m_vOpenChain = null;

        if (iActiveAnimState == m_iAnimDead)
            OnDEAD();

        m_bPastBreak = false;
        SetAnimState(m_iAnimNone);
    }

    /// <summary>The field still holds the state that is left.</summary>
    public virtual void OnChangeLazeAnimState(int iLazeAnimState)
    {
        if (!IsSkillState(iLazeAnimState) && m_vActiveSkill != null)
        {
            ReleaseAllGrab();
            (m_vActiveTarget, m_vActiveSkill) = (null, null);
        }

        m_bWeaponCollider = true;
        m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();
    }

    public override void DwellOnBlow(int iHitAnimState) =>
        RunningAnimator.OrNull()?.PauseFor(IsPowerHit(iHitAnimState) ? 0.09f : 0.05f);

    public override void StopSpawnANI() => m_bIsSpawnANI = false;

    public override void BlockByPowerHIT() => (m_bCurBlock, m_fBlockedUntil) = (true, Time.Now + LongestBlock);

    public override void ReleaseBLOCK()
    {
        m_bCurBlock = false;
        if (IsPowerHit(m_iActiveAnimState))
            CancelAnimation();
    }

    /// <summary>Whether a heavy blow holds it down.</summary>
    public virtual bool IsBlocked() => IsBlocked(m_iActiveAnimState) && IsBlocked(m_iLazeAnimState);

    public virtual bool IsBlocked(int iAnimState) => m_bCurBlock && IsPowerHit(iAnimState);

    /// <summary>Ends what plays, once this frame has been read back.</summary>
    public virtual void CancelAnimation() => AtEndOfFrame(m_vCancel);

    protected static bool IsSkillState(int iAnimState) => iAnimState is m_iAnimAttack or m_iAnimGrab or m_iAnimSkill;

    protected static bool IsPowerHit(int iAnimState) => iAnimState is m_iAnimPowerHit or m_iAnimDoPowerHit;

    protected override void Rise()
    {
        base.Rise();
        m_iCurAnimState = m_iActiveAnimState = m_iLazeAnimState = m_iAnimIdle;
        (m_bCurBlock, m_bWeaponCollider, m_iNetstickDIR) = (false, true, KQ_JoystickCtrl.m_iDirectionNone);
    }

    private void RequestCancel() => ResetAnimation(m_iAnimCancel, m_iBlendNone);
}
