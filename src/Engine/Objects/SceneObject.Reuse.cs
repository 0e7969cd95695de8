namespace Orvane.Engine;

// What comes and goes all through a fight is kept and used again, so that a blow makes no garbage.
public sealed partial class SceneObject
{
    private SceneObject? spawnedFrom;
    private Stack<SceneObject>? spares;

    /// <summary>
    /// Like <see cref="Clone"/>, but it may be a copy that was given back by <see cref="Recycle"/>. Its objects are placed and
    /// active as in the template; whatever else its components remember, they reset when they are hidden or shown.
    /// </summary>
    /// <param name="relativeTo">Placed as if it were a child of this one.</param>
    public SceneObject Spawn(SceneObject? parent, SceneObject? relativeTo = null)
    {
        var copy = TakeSpare();
        copy.ArrangeLike(this);
        if (relativeTo.Exists())
        {
            copy.SetParent(relativeTo);
            copy.SetParent(parent, keepWorldPlacement: true);
        }
        else
            copy.SetParent(parent);
        copy.SetActive(Active);
        return copy;
    }

    /// <summary>Hides a spawned object at once and keeps it for the next time; any other is destroyed. Let go of it afterwards.</summary>
    public void Recycle()
    {
        if (!spawnedFrom.Exists() || IsDoomed)
        {
            Destroy();
            return;
        }

        var shelf = Client.State<Shelf>().Holder;
        if (Parent == shelf)
            return;
        SetActive(false);
        SetParent(shelf);
        (spawnedFrom.spares ??= new Stack<SceneObject>()).Push(this);
    }

    private SceneObject TakeSpare()
    {
        // Those of an earlier scene have gone with it.
        while (spares != null && spares.TryPop(out var spare))
        {
            if (spare.Exists() && !spare.IsDoomed)
                return spare;
        }

        var copy = Clone(Client.State<Shelf>().Holder);
        copy.spawnedFrom = this;
        copy.SetActive(false);
        return copy;
    }

    private void ArrangeLike(SceneObject model)
    {
        SetLocal(model.localPosition, model.localRotation, model.localScale);
        for (int i = 0; i < children.Count && i < model.children.Count; i++)
        {
            children[i].SetActive(model.children[i].Active);
            children[i].ArrangeLike(model.children[i]);
        }
    }

    private sealed class Shelf
    {
        private SceneObject? holder;

        public SceneObject Holder
        {
            get
            {
                if (!holder.Exists())
                {
                    holder = new SceneObject("spares");
                    holder.SetActive(false);
                }

                return holder;
            }
        }
    }
}
