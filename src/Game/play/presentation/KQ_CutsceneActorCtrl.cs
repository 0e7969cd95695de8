namespace Orvane.Game;

public enum KQ_CutsceneActorType
{
    none = -255,
    Character = 0,
    CameraHandle,
    Camera,
    Unit,
    GamePanel,
    Joystick,
    Bot,
}

/// <summary>
/// Gives a track of a cutscene the live object that it stands for. That must exist when the sequence is made.
/// </summary>
public class KQ_CutsceneActorCtrl : KQ_Component
{
    /// <summary>Who plays the track.</summary>
    public KQ_CutsceneActorType m_eActorType = KQ_CutsceneActorType.none;

    /// <summary>The track to fill.</summary>
    public ActorTrack? m_vTrack;

    /// <summary>The unit's registry id, or the bot's index.</summary>
    public int m_iUnitID;

    private KQ_CameraCtrl? m_vHeldCamera;

    public void ResetActor()
    {
        if (!m_vTrack.Exists() || CurrentScreen is not KQ_UIBaseMMO vScreen)
            return;

        Component? vPlayer = m_eActorType switch
        {
            KQ_CutsceneActorType.Character => vScreen.a_vMainChar,
            KQ_CutsceneActorType.Camera => vScreen.a_vCamera3D,
            KQ_CutsceneActorType.Unit => vScreen.FindUnit<KQ_UnitBase>(m_iUnitID),
            KQ_CutsceneActorType.GamePanel => (vScreen as KQ_PlayUI).OrNull()?.a_vGamePanel,
            KQ_CutsceneActorType.Joystick => vScreen.a_vJoystickCtrl,
            KQ_CutsceneActorType.Bot => vScreen.GetBotChar(m_iUnitID),
            _ => null,
        };
        var vActor =
            m_eActorType == KQ_CutsceneActorType.CameraHandle ? vScreen.a_v3DCameraHandle : vPlayer.OrNull()?.Owner;
        m_vTrack.Actor = vActor.OrNull() ?? m_vTrack.Actor;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ResetActor();
    }

    // The camera's own controller would overwrite the keys in every frame. Copies that only wait for their turn must
    // leave it alone.
    protected override void OnShown()
    {
        base.OnShown();
        m_vHeldCamera = m_vTrack.OrNull() is { Keys.Length: > 0 } vTrack
            ? vTrack.Actor.OrNull()?.Get<KQ_CameraCtrl>()
            : null;
        m_vHeldCamera.OrNull()?.Hold(true);
    }

    protected override void OnHidden()
    {
        m_vHeldCamera.OrNull()?.Hold(false);
        base.OnHidden();
    }
}
