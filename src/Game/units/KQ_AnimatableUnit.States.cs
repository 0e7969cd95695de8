using System.Collections.Frozen;

namespace Orvane.Game;

// Animation states. The game requests states, and the request with the highest priority goes to the animator. At the
// end of the frame, the unit reads which state the animator really plays. While one animation fades into another, there
// are two states: the active one begins, and the lazy one ends. The active state decides what the unit can do next.
public partial class KQ_AnimatableUnit
{
    public const int m_iAnimNone = -1;
    public const int m_iAnimIdle = 0;
    public const int m_iAnimMove = 1;
    public const int m_iAnimDash = 2;
    public const int m_iAnimDodge = 10;
    public const int m_iAnimEmote = 50;

    public const int m_iAnimSpawn = 100;

    // Animations of heroes in menus.
    public const int m_iAnimUI = 110;
    public const int m_iAnimUISit = 120;
    public const int m_iAnimUIEnter = 130;
    public const int m_iAnimUIExit = 140;
    public const int m_iAnimUIAction = 150;
    public const int m_iAnimUISitAction = 160;

    public const int m_iAnimAttack = 200;
    public const int m_iAnimGrab = 210;
    public const int m_iAnimSkill = 220;

    // Animations of a unit that is hit. A power hit throws the unit to the ground.
    public const int m_iAnimHit = 300;
    public const int m_iAnimDoHit = 301;
    public const int m_iAnimPowerHit = 305;
    public const int m_iAnimDoPowerHit = 306;
    public const int m_iAnimGrabHit = 310;

    public const int m_iAnimDie = 400;
    public const int m_iAnimFall = 405;
    public const int m_iAnimDead = 410;

    /// <summary>Ends any other animation. As a spawn animation, it means that there is none.</summary>
    public const int m_iAnimCancel = 500;

    /// <summary>As an argument: don't change the blend, which selects one of the variants of an animation.</summary>
    public const int m_iBlendNone = -1;

    /// <summary>
    /// Seconds after which a unit that lies on the ground can always get up. Usually an event in the animation allows
    /// it, but another hit may interrupt the animation before.
    /// </summary>
    private const float LongestBlock = 2.5f;

    // Seconds for which an attacker's animation stops at a hit.
    private const float HitStop = 0.05f;
    private const float PowerHitStop = 0.09f;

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

    /// <summary>States by the hash of their number, which is the tag of their animations in the animator.</summary>
    private static readonly FrozenDictionary<int, int> m_dicAnimState = m_dicAnimPriority.Keys.ToFrozenDictionary(
        iState => NameHash.Of(iState.ToString())
    );

    /// <summary>State that begins or plays.</summary>
    protected int m_iActiveAnimState = m_iAnimNone;

    /// <summary>State that ends or plays.</summary>
    protected int m_iLazeAnimState = m_iAnimNone;

    /// <summary>State with the highest priority that has been requested in this frame.</summary>
    protected int m_iCurAnimState = m_iAnimNone;

    protected Animator? m_vAnimator;

    private int m_iCurBlend;

    /// <summary>True while a power hit keeps the unit on the ground.</summary>
    private bool m_bCurBlock;

    private float m_fBlockedUntil;
    private bool m_bIsSpawnANI = true;

    public int a_iActiveAnimState => m_iActiveAnimState;

    public int a_iLazeAnimState => m_iLazeAnimState;

    /// <summary>
    /// Animator of the unit, or null while it is switched off. The states don't change then, and nothing is sent to it.
    /// </summary>
    protected Animator? RunningAnimator => m_vAnimator.OrNull() is { Enabled: true } ? m_vAnimator : null;

    /// <summary>
    /// Requests an animation. Returns false if it plays already, or if one with a higher priority has been requested or
    /// plays.
    /// </summary>
    public virtual bool ResetAnimation(int iAnimState, int iBlend)
    {
        if (iAnimState == m_iActiveAnimState || GetAnimPriority(iAnimState) < GetAnimPriority(m_iCurAnimState))
            return false;

        m_iCurAnimState = iAnimState;
        if (iBlend != m_iBlendNone)
            m_iCurBlend = iBlend;

        return true;
    }

    /// <summary>
    /// Returns the priority of an animation. Near an edge, hits have a higher priority than death, because a dying unit
    /// could not be pushed over the edge any more.
    /// </summary>
    public virtual int GetAnimPriority(int iAnimState)
    {
        var iAboveDeath = m_dicAnimPriority[m_iAnimDie] + 1;
        return iAnimState switch
        {
            m_iAnimHit or m_iAnimDoHit or m_iAnimPowerHit or m_iAnimDoPowerHit when CanFall() => iAboveDeath,
            m_iAnimGrabHit when ForceGrabHIT() || CanFall() => iAboveDeath + 1,
            _ => m_dicAnimPriority.GetValueOrDefault(iAnimState),
        };
    }

    /// <summary>Returns true if a grab interrupts whatever the unit is doing.</summary>
    public virtual bool ForceGrabHIT() => false;

    public virtual int GetAnimStateFromTag(int iTag) => m_dicAnimState.GetValueOrDefault(iTag, m_iAnimNone);

    /// <summary>Returns the state that plays, or ends if there is a new one.</summary>
    public virtual int GetCurrentAnimState() =>
        RunningAnimator.OrNull() is { } vAnimator ? GetAnimStateFromTag(vAnimator.CurrentTag) : m_iLazeAnimState;

    /// <summary>Returns the state that begins, or None if there is no new one.</summary>
    public virtual int GetNextAnimState() =>
        RunningAnimator.OrNull() is { } vAnimator ? GetAnimStateFromTag(vAnimator.NextTag) : m_iActiveAnimState;

    // These always write to the animator. It loses its values when its object is deactivated, so there is no copy here
    // that could tell whether a value has changed.
    public virtual void SetAnimState(int iAnimState) => RunningAnimator.OrNull()?.SetInt(m_iParamAnimState, iAnimState);

    public virtual void SetBlend(int iBlend) => RunningAnimator.OrNull()?.SetFloat(m_iParamBlend, iBlend);

    public virtual void SetBlock(bool bBlock) => RunningAnimator.OrNull()?.SetBool(m_iParamBlock, bBlock);

    /// <summary>
    /// Reads from the animator which animations it plays, and handles changes. Runs at the end of every frame.
    /// </summary>
    public virtual void UpdateActiveAnimState()
    {
        // While one animation fades into another, m_iLazeAnimState is the outgoing one, and m_iActiveAnimState the
        // incoming one. At other times, both are the same.
        var iOutgoing = GetCurrentAnimState();
        var iNext = GetNextAnimState();
        var iIncoming = iNext == m_iAnimNone ? iOutgoing : iNext;
        if (iIncoming != m_iActiveAnimState)
        {
            OnChangeActiveAnimState(iIncoming);
            m_iActiveAnimState = iIncoming;
        }

        if (iOutgoing != m_iLazeAnimState)
        {
            OnChangeLazeAnimState(iOutgoing);
            m_iLazeAnimState = iOutgoing;
        }

        // The request of this frame is done. The next one must have at least the priority of the active animation.
        m_iCurAnimState = m_iActiveAnimState;
    }

    /// <summary>
    /// Called when another animation begins. <see cref="m_iActiveAnimState"/> still contains the one before.
    /// </summary>
    /// <param name="iActiveAnimState">The new animation.</param>
    public virtual void OnChangeActiveAnimState(int iActiveAnimState)
    {
        // m_bIsSpawnANI is true while a new unit appears. Its first animation shows that, unless it is the idle one.
        var isFirst = m_iActiveAnimState == m_iAnimNone;
        var isAppearing = isFirst && iActiveAnimState != m_iAnimIdle;
        if (!isAppearing)
            m_bIsSpawnANI = false;

        // If another skill has interrupted the last one, that is the active skill already. It has only just begun.
        var isNewSkill = m_vActiveSkill?.GetAnimState() == iActiveAnimState;
        if (IsSkillState(m_iActiveAnimState) && !isNewSkill)
            OnEndSKILL();

        if (iActiveAnimState == m_iAnimDead)
            OnDEAD();

        // Withdraws the request for the animation that has begun now. Otherwise it would start again and again.
        SetAnimState(m_iAnimNone);
    }

    /// <summary>
    /// Called when the last animation has faded out. <see cref="m_iLazeAnimState"/> still contains that one. If no
    /// skill follows, the active skill is over.
    /// </summary>
    public virtual void OnChangeLazeAnimState(int iLazeAnimState)
    {
        if (!IsSkillState(iLazeAnimState) && m_vActiveSkill != null)
        {
            ReleaseAllGrab();
            m_vActiveTarget = null;
            m_vActiveSkill = null;
        }

        m_bWeaponCollider = true;
        m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();
    }

    public override void PlayHitStop(int iHitAnimState) =>
        RunningAnimator.OrNull()?.PauseFor(IsPowerHit(iHitAnimState) ? PowerHitStop : HitStop);

    public override void StopSpawnANI() => m_bIsSpawnANI = false;

    /// <summary>Animation event: keeps the unit on the ground until <see cref="ReleaseBLOCK"/>.</summary>
    public override void BlockByPowerHIT()
    {
        m_bCurBlock = true;
        m_fBlockedUntil = Time.Now + LongestBlock;
    }

    /// <summary>Animation event: lets the unit get up after a power hit.</summary>
    public override void ReleaseBLOCK()
    {
        m_bCurBlock = false;
        if (IsPowerHit(m_iActiveAnimState))
            CancelAnimation();
    }

    /// <summary>Returns true while a power hit keeps the unit on the ground.</summary>
    public virtual bool IsBlocked() => IsBlocked(m_iActiveAnimState) && IsBlocked(m_iLazeAnimState);

    public virtual bool IsBlocked(int iAnimState) => m_bCurBlock && IsPowerHit(iAnimState);

    /// <summary>
    /// Ends the current animation. The request is made at the end of the frame, after the states have been read.
    /// </summary>
    public virtual void CancelAnimation() => AtEndOfFrame(m_vCancel);

    protected static bool IsSkillState(int iAnimState) => iAnimState is m_iAnimAttack or m_iAnimGrab or m_iAnimSkill;

    protected static bool IsPowerHit(int iAnimState) => iAnimState is m_iAnimPowerHit or m_iAnimDoPowerHit;

    /// <summary>Lets the unit stand again after a revival.</summary>
    protected override void ResetFigure()
    {
        base.ResetFigure();
        m_iCurAnimState = m_iAnimIdle;
        m_iActiveAnimState = m_iAnimIdle;
        m_iLazeAnimState = m_iAnimIdle;
        m_bCurBlock = false;
        m_bWeaponCollider = true;
        m_iNetstickDIR = KQ_JoystickCtrl.m_iDirectionNone;
    }

    private void RequestCancel() => ResetAnimation(m_iAnimCancel, m_iBlendNone);
}
