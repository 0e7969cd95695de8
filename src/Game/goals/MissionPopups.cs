namespace Orvane.Game;

// What every screen asks of the missions' popups. A class stays abstract until its popup and template are built.

/// <summary>The window of missions, challenges or attendance.</summary>
public abstract partial class KQ_MissionInfoCtrl : KQ_SimpleComp
{
    public abstract void ResetINFO(KQ_MissionType eType);

    public abstract void ResetChallengeINFO();

    public abstract void ResetAttendINFO();

    /// <summary>Whether the window may be destroyed now.</summary>
    public abstract bool OnCheckBackButton();
}

/// <summary>One row of the mission window.</summary>
public abstract partial class KQ_MissionCtrl : KQ_SimpleComp
{
    /// <summary>The serials of the items that the last reward has brought.</summary>
    public static List<long> a_vLIST => Client.State<Received>().m_vSerials;

    [NotContent]
    public virtual KQ_MissionBase? a_vMission { get; set; }

    public abstract void ResetUI();

    private sealed class Received
    {
        public readonly List<long> m_vSerials = [];
    }
}

/// <summary>The achievements.</summary>
public abstract partial class KQ_ArchivePopupCtrl : KQ_SimpleComp;

/// <summary>The overlay that leads the player through a tutorial.</summary>
public abstract partial class KQ_TutorialCtrl : KQ_SimpleComp;
