namespace Orvane.Game;

/// <summary>Marks the template from which item slots take their pictures.</summary>
public partial class KQ_ItemIconCtrl : KQ_SimpleComp;
