/*
 * Sums weighted planes as the ten distinct entries of a symmetric 4x4 matrix, so measuring a point
 * costs the same however many planes went in. One Add takes a plane, the other merges a second sum
 * entry by entry, and AverageDistanceTo evaluates the matrix. The default value is a valid empty
 * sum.
 */
namespace Orvane.Content;

internal struct PlaneSum
{
    private double xx,
        xy,
        xz,
        xd,
        yy,
        yz,
        yd,
        zz,
        zd,
        dd;

    private double totalWeight;

    public void Add(Vector3 unitNormal, Vector3 pointOnPlane, double weight)
    {
        double x = unitNormal.X;
        double y = unitNormal.Y;
        double z = unitNormal.Z;
        // The plane is n·p + d = 0. Normal (0,0,1) through (0,0,5) gives d = -5, so a point at z =
        // 7 is 7 - 5 = 2 away.
        double d = -(x * pointOnPlane.X + y * pointOnPlane.Y + z * pointOnPlane.Z);
        xx += weight * x * x;
        xy += weight * x * y;
        xz += weight * x * z;
        xd += weight * x * d;
        yy += weight * y * y;
        yz += weight * y * z;
        yd += weight * y * d;
        zz += weight * z * z;
        zd += weight * z * d;
        dd += weight * d * d;
        totalWeight += weight;
    }

    public void Add(in PlaneSum other)
    {
        xx += other.xx;
        xy += other.xy;
        xz += other.xz;
        xd += other.xd;
        yy += other.yy;
        yz += other.yz;
        yd += other.yd;
        zz += other.zz;
        zd += other.zd;
        dd += other.dd;
        totalWeight += other.totalWeight;
    }

    public readonly float AverageDistanceTo(Vector3 point)
    {
        if (totalWeight <= 0)
            return 0f;
        double x = point.X;
        double y = point.Y;
        double z = point.Z;
        double sumOfSquaredDistances =
            xx * x * x
            + yy * y * y
            + zz * z * z
            + dd
            + 2 * (xy * x * y + xz * x * z + yz * y * z + xd * x + yd * y + zd * z);
        // This is a root mean square. Rounding can push the sum slightly below zero, where Sqrt
        // would give NaN.
        return (float)Math.Sqrt(Math.Max(sumOfSquaredDistances, 0) / totalWeight);
    }
}
