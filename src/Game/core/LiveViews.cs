using System.Runtime.CompilerServices;

namespace Orvane.Game;

/// <summary>
/// A view that stays true while it stands open. It names what it shows, and is drawn again at the end of a frame in
/// which that has changed, whoever changed it: a reply, a reload, another player's notice or the clock. So nobody has
/// to tell it.
/// </summary>
public interface ILiveView
{
    /// <summary>
    /// Adds the values that are shown, as their owners have them: the account, a manager, the service's clock. It is
    /// asked in every frame, so it makes no garbage. What a whole feature holds is added by an operation of that
    /// feature, such as <c>Wealth</c>.
    /// </summary>
    void AddShownValues(ref StateHash hash);

    /// <summary>
    /// Shows those values. What the player is doing stays: his choice, the place in a list, a half-typed text.
    /// </summary>
    void Redraw();
}

/// <summary>Boils any number of values down to one that tells whether they have changed.</summary>
public partial struct StateHash
{
    private ulong sum;

    public readonly bool Equals(StateHash other) => sum == other.sum;

    public void Add(long value) => sum = (ulong.RotateLeft(sum, 23) ^ (ulong)value) * 0x9E3779B97F4A7C15;

    public void Add(bool value) => Add(value ? 1 : 0);

    public void Add(string? value) => Add(value?.GetHashCode() ?? 0);

    /// <summary>Which object it is, not what it holds.</summary>
    public void AddIdentity(object? value) => Add(value == null ? 0 : RuntimeHelpers.GetHashCode(value));
}

/// <summary>The views that stand open.</summary>
internal sealed class LiveViews
{
    private readonly List<Entry> entries = [];

    public static void Add(ILiveView view)
    {
        var vViews = Client.State<LiveViews>();
        Client.Current.Refresh ??= vViews.Refresh;

        // What changes between this moment and the first picture may come after the opener has written it.
        vViews.entries.Add(new Entry(view, Read(view)));
    }

    private static StateHash Read(ILiveView vView)
    {
        var vHash = new StateHash();
        vHash.Add(Localization.Language);
        vView.AddShownValues(ref vHash);
        return vHash;
    }

    private void Refresh()
    {
        // A redraw may open further views.
        for (int i = entries.Count - 1; i >= 0; i--)
        {
            var vEntry = entries[i];
            if (!((Component)vEntry.View).Exists())
                entries.RemoveAt(i);
            else if (((Component)vEntry.View).Owner.ActiveInTree)
                entries[i] = Refresh(vEntry);
        }
    }

    private static Entry Refresh(Entry vEntry)
    {
        try
        {
            if (Read(vEntry.View).Equals(vEntry.Shown))
                return vEntry;

            vEntry.View.Redraw();
        }
        catch (Exception failure)
        {
            Log.Error($"The redraw of {vEntry.View} failed", failure);
        }

        // Read again, since a redraw may itself change something, such as the mark of what has now been seen.
        return vEntry with
        {
            Shown = Read(vEntry.View),
        };
    }

    private readonly record struct Entry(ILiveView View, StateHash Shown);
}
