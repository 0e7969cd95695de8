namespace Orvane.Game;

/// <summary>The controller of a stage.</summary>
public partial class KQ_PlayUI : KQ_UIBaseMMO;
