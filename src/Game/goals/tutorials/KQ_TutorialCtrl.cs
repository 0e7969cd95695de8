namespace Orvane.Game;

/// <summary>The overlay that leads the player through a tutorial.</summary>
public abstract partial class KQ_TutorialCtrl : KQ_SimpleComp;
