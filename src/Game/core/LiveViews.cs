using System.Runtime.CompilerServices;

namespace Orvane.Game;

/// <summary>
/// A view that updates itself while it is open. It lists the values that it shows, and is redrawn at the end of each
/// frame in which one of them has changed. So the code that changes a value does not have to notify the views.
/// </summary>
public interface ILiveView
{
    /// <summary>
    /// Adds all values that the view shows, read from where they are kept, such as the account. This runs in every
    /// frame, so it must not allocate memory. <see cref="StateHash"/> has methods that add all values of a feature.
    /// </summary>
    void AddShownValues(ref StateHash hash);

    /// <summary>
    /// Shows the current values. What the player has selected, scrolled to and typed must stay as it is.
    /// </summary>
    void Redraw();
}

/// <summary>Combines any number of values into one hash, which shows whether any of them has changed.</summary>
public partial struct StateHash
{
    private ulong sum;

    public readonly bool Equals(StateHash other) => sum == other.sum;

    public void Add(long value) => sum = (ulong.RotateLeft(sum, 23) ^ (ulong)value) * 0x9E3779B97F4A7C15;

    public void Add(bool value) => Add(value ? 1 : 0);

    public void Add(string? value) => Add(value?.GetHashCode() ?? 0);

    /// <summary>Adds which object it is. Changes inside the object do not change the hash.</summary>
    public void AddIdentity(object? value) => Add(value == null ? 0 : RuntimeHelpers.GetHashCode(value));
}

/// <summary>All views that exist now. Redraws those whose values have changed.</summary>
internal sealed class LiveViews
{
    private readonly List<Entry> entries = [];

    public static void Add(ILiveView view)
    {
        var vViews = Client.State<LiveViews>();
        Client.Current.Refresh ??= vViews.RedrawChangedViews;

        // The code that opens the view fills it now. Changes from now on must be noticed, even before the first frame.
        vViews.entries.Add(new Entry(view, HashOf(view)));
    }

    /// <summary>Returns a hash of the values that the view shows. It includes the language.</summary>
    private static StateHash HashOf(ILiveView vView)
    {
        var vHash = new StateHash();
        vHash.Add(Localization.Language);
        vView.AddShownValues(ref vHash);
        return vHash;
    }

    /// <summary>Runs at the end of each frame. Views that are hidden are redrawn when they are shown again.</summary>
    private void RedrawChangedViews()
    {
        // Backwards, because a redraw may open further views, which are added at the end.
        for (int i = entries.Count - 1; i >= 0; i--)
        {
            var vEntry = entries[i];
            var vComponent = (Component)vEntry.View;
            if (!vComponent.Exists())
                entries.RemoveAt(i);
            else if (vComponent.Owner.ActiveInTree)
                entries[i] = RedrawIfChanged(vEntry);
        }
    }

    /// <summary>
    /// Redraws a view if its values have changed. Returns the entry with the hash of the values that it shows now.
    /// </summary>
    private static Entry RedrawIfChanged(Entry vEntry)
    {
        try
        {
            if (HashOf(vEntry.View).Equals(vEntry.ShownHash))
                return vEntry;

            vEntry.View.Redraw();
        }
        catch (Exception failure)
        {
            Log.Error($"The redraw of {vEntry.View} failed", failure);
        }

        // Redraw can change a value itself, for example when it marks news as seen. That needs no second redraw.
        return vEntry with
        {
            ShownHash = HashOf(vEntry.View),
        };
    }

    private readonly record struct Entry(ILiveView View, StateHash ShownHash);
}
