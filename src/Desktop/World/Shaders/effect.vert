layout(location = 0) in vec3 position;
layout(location = 1) in vec3 uvAndCover;
layout(location = 2) in vec4 color;

out vec2 vUv;
out vec4 vColor;

void main() {
    // The colour is premultiplied, so a quad that covers nothing only adds light: both kinds go in one draw.
    float alpha = color.a * (1.0 - fogAt(position).a);
    vUv = uvAndCover.xy;
    vColor = vec4(color.rgb * alpha * (1.5 - 0.5 * uvAndCover.z), alpha * uvAndCover.z);
    gl_Position = vec4(position, 1.0) * viewProjection;
}
