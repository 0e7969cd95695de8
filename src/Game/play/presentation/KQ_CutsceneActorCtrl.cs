namespace Orvane.Game;

/// <summary>Object of the current stage that a track of a cutscene moves.</summary>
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
/// Connects a track of a cutscene with an object of the current stage, such as the main character. The object must
/// exist when the cutscene is created.
/// </summary>
public class KQ_CutsceneActorCtrl : KQ_Component
{
    /// <summary>Kind of the object.</summary>
    public KQ_CutsceneActorType m_eActorType = KQ_CutsceneActorType.none;

    /// <summary>Track that moves the object.</summary>
    public ActorTrack? m_vTrack;

    /// <summary>Registry id for a unit, or index for a bot.</summary>
    public int m_iUnitID;

    private KQ_CameraCtrl? m_vHeldCamera;

    /// <summary>
    /// Looks for the actor that <see cref="m_eActorType"/> names, and assigns it to the track. If there is none, the
    /// track keeps its old actor.
    /// </summary>
    public void ResetActor()
    {
        if (!m_vTrack.Exists() || CurrentScreen is not KQ_UIBaseMMO vScreen)
            return;

        var vActor = m_eActorType switch
        {
            KQ_CutsceneActorType.Character => OwnerOf(vScreen.a_vMainChar),
            KQ_CutsceneActorType.CameraHandle => vScreen.a_v3DCameraHandle,
            KQ_CutsceneActorType.Camera => OwnerOf(vScreen.a_vCamera3D),
            KQ_CutsceneActorType.Unit => OwnerOf(vScreen.FindUnit<KQ_UnitBase>(m_iUnitID)),
            KQ_CutsceneActorType.GamePanel => OwnerOf((vScreen as KQ_PlayUI).OrNull()?.a_vGamePanel),
            KQ_CutsceneActorType.Joystick => OwnerOf(vScreen.a_vJoystickCtrl),
            KQ_CutsceneActorType.Bot => OwnerOf(vScreen.GetBotChar(m_iUnitID)),
            _ => null,
        };
        m_vTrack.Actor = vActor.OrNull() ?? m_vTrack.Actor;

        static SceneObject? OwnerOf(Component? vComponent) => vComponent.OrNull()?.Owner;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ResetActor();
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (m_vTrack.OrNull() is not { Keys.Length: > 0 } vTrack)
            return;

        // If the track moves the camera, the camera must not follow the hero meanwhile.
        m_vHeldCamera = vTrack.Actor.OrNull()?.Get<KQ_CameraCtrl>();
        m_vHeldCamera.OrNull()?.Hold(true);
    }

    protected override void OnHidden()
    {
        m_vHeldCamera.OrNull()?.Hold(false);
        m_vHeldCamera = null;
        base.OnHidden();
    }
}
