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
public abstract partial class KQ_MissionCtrl : KQ_SimpleComp;

/// <summary>The achievements.</summary>
public abstract partial class KQ_ArchivePopupCtrl : KQ_SimpleComp;

/// <summary>The rewards for reaching a level.</summary>
public abstract partial class KQ_ChallengeLevelPopupCtrl : KQ_SimpleComp;

/// <summary>The overlay that leads the player through a tutorial.</summary>
public abstract partial class KQ_TutorialCtrl : KQ_SimpleComp;
