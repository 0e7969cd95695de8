namespace Orvane.Game;

/// <summary>
/// Keeps its object's sound silent if the object appears far from the listener, or if the same sound has just started
/// on another object.
/// </summary>
public class KQ_AudioCtrl : KQ_SimpleComp
{
    /// <summary>Square of the distance from which a sound is not played.</summary>
    private const float m_fMuteDIST = 17 * 17;

    /// <summary>Seconds for which the same sound cannot start again on another object.</summary>
    private const float m_fTimeLOCK = 0.1f;

    /// <summary>The sound that plays when the object appears.</summary>
    public SoundSource? m_vAudio;

    /// <summary>True if <see cref="a_fPitch"/> changes the pitch of this sound.</summary>
    public bool m_bUseTimeScale = true;

    private float m_fTimeAwake;

    // Instance id of the sound clip that this object has locked for others.
    private int? m_iLockedClip;

    /// <summary>Pitch of all sounds. See <see cref="ResetPitch"/>.</summary>
    public static float a_fPitch
    {
        get => Shared.m_fPitch;
        set => ResetPitch(value);
    }

    private static SharedState Shared => Client.State<SharedState>();

    /// <summary>Changes the pitch of all sounds that exist now. Sounds that are created later keep their own.</summary>
    public static void ResetPitch(float fPitch)
    {
        foreach (var vCtrl in Shared.m_dicAudioCtrl.Values)
        {
            if (vCtrl.m_bUseTimeScale && vCtrl.m_vAudio.Exists())
                vCtrl.m_vAudio.Pitch = fPitch;
        }

        Shared.m_fPitch = fPitch;
    }

    /// <summary>
    /// Disables the sound before it starts if the listener is far away, or if another object has just started the same
    /// sound.
    /// </summary>
    protected override void OnCreate()
    {
        Shared.m_dicAudioCtrl[InstanceId] = this;
        m_fTimeAwake = Time.Now;
        if (m_vAudio.Exists())
        {
            bool bCanPlay = m_vAudio.Clip.Exists() && IsNearListener() && TryLock(m_vAudio.Clip.InstanceId);
            if (!bCanPlay)
                m_vAudio.Enabled = false;
        }

        base.OnCreate();
    }

    protected override void OnDestroyed()
    {
        if (m_iLockedClip is { } iClip && Shared.m_dicLOCK.GetValueOrDefault(iClip) == this)
            Shared.m_dicLOCK.Remove(iClip);

        Shared.m_dicAudioCtrl.Remove(InstanceId);
        base.OnDestroyed();
    }

    private bool IsNearListener() =>
        KQ_ListnerCtrl.a_vActiveListner.OrNull() is { } vListener
        && Vector3.DistanceSquared(vListener.Owner.Position, Owner.Position) < m_fMuteDIST;

    /// <summary>
    /// Returns false if another object started the same sound a moment ago. Otherwise locks the sound for others.
    /// </summary>
    private bool TryLock(int iClip)
    {
        if (Shared.m_dicLOCK.TryGetValue(iClip, out var vLastPlayer))
        {
            float fSecondsSince = m_fTimeAwake - vLastPlayer.m_fTimeAwake;
            if (fSecondsSince <= m_fTimeLOCK)
                return false;
        }

        Shared.m_dicLOCK[iClip] = this;
        m_iLockedClip = iClip;
        return true;
    }

    private sealed class SharedState
    {
        /// <summary>All components of this class, by their instance id.</summary>
        public readonly Dictionary<int, KQ_AudioCtrl> m_dicAudioCtrl = [];

        /// <summary>The component that started each sound last, by the instance id of the sound clip.</summary>
        public readonly Dictionary<int, KQ_AudioCtrl> m_dicLOCK = [];

        public float m_fPitch = 1;
    }
}
