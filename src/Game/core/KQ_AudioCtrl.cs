namespace Orvane.Game;

/// <summary>Silences its object's sound when that starts far from the listener or has just started elsewhere.</summary>
public class KQ_AudioCtrl : KQ_SimpleComp
{
    private const float m_fMuteDIST = 17 * 17;
    private const float m_fTimeLOCK = 0.1f;

    /// <summary>The sound that plays when the object appears.</summary>
    public SoundSource? m_vAudio;

    /// <summary>The sound follows the global pitch.</summary>
    public bool m_bUseTimeScale = true;

    private float m_fTimeAwake;
    private int? m_iLockedClip;

    public static float a_fPitch
    {
        get => Shared.m_fPitch;
        set => ResetPitch(value);
    }

    private static Registry Shared => Client.State<Registry>();

    /// <summary>Reaches the sounds that exist now; later ones keep their own pitch.</summary>
    public static void ResetPitch(float fPitch)
    {
        foreach (var vCtrl in Shared.m_dicAudioCtrl.Values)
        {
            if (vCtrl.m_bUseTimeScale && vCtrl.m_vAudio.Exists())
                vCtrl.m_vAudio.Pitch = fPitch;
        }

        Shared.m_fPitch = fPitch;
    }

    protected override void OnCreate()
    {
        Shared.m_dicAudioCtrl[InstanceId] = this;
        m_fTimeAwake = Time.Now;
        if (m_vAudio.Exists() && !(m_vAudio.Clip.Exists() && IsNearListener() && TryLock(m_vAudio.Clip.InstanceId)))
            m_vAudio.Enabled = false;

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

    private bool TryLock(int iClip)
    {
        if (Shared.m_dicLOCK.TryGetValue(iClip, out var vHolder) && m_fTimeAwake - vHolder.m_fTimeAwake <= m_fTimeLOCK)
            return false;

        Shared.m_dicLOCK[iClip] = this;
        m_iLockedClip = iClip;
        return true;
    }

    private sealed class Registry
    {
        public readonly Dictionary<int, KQ_AudioCtrl> m_dicAudioCtrl = [];
        public readonly Dictionary<int, KQ_AudioCtrl> m_dicLOCK = [];
        public float m_fPitch = 1;
    }
}
