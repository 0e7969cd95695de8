namespace Orvane.Game;

// What the inventory asks of its costume tab, which is not built yet.
public partial class KQ_InventoryUI
{
    private static bool HasCostumeList => false;

    /// <summary>Shows the worn costumes in their three slots.</summary>
    public void ResetCostumeSlot() { }

    /// <summary>Runs behind the wait popup, with the costume panel shown in place of the item list.</summary>
    private IEnumerator FillCostumeList()
    {
        yield break;
    }

    private void CloseCostumeDetail() { }
}
